#include "design/order/run_distances.h"

#include <algorithm>

#include "base/budget.h"
#include "base/parallel.h"
#include "design/order/covering/layer_shape.h"
#include "design/order/precedence.h"

namespace purnel {

namespace {

constexpr double far_apart = 100;  // from here on the gap between two boxes is exact enough

/// Thread shows between the ends of two lines, so it is cut there. That costs as much as this way.
constexpr double price_of_a_cut = 100;

bool is_run_line(const DesignObject& object) {
  return !object.outline.is_area() && !object.edited && kind_of(object.params) == StitchKind::Run;
}

std::optional<Segment> open_line(const DesignObject& object) {
  if (!is_run_line(object) || object.outline.lines.size() != 1) return std::nullopt;
  const LinePath& line = object.outline.lines.front();
  if (line.closed || line.points.empty()) return std::nullopt;
  return Segment{line.points.front(), line.points.back()};
}

}  // namespace

RunDistances::RunDistances(const std::vector<DesignObject>& objects, std::span<const std::size_t> run,
                           std::span<const Box> boxes)
    : boxes_(boxes) {
  for (std::size_t place = 0; place < run.size(); ++place) {
    is_line_.push_back(is_run_line(objects[run[place]]));
    const std::optional<Segment>& line = open_lines_.emplace_back(open_line(objects[run[place]]));
    if (line && is_finite(line->from) && is_finite(line->to))
      ends_.insert(ends_.end(), {{line->from.x, place}, {line->to.x, place}});
  }
  std::ranges::sort(ends_);
  if (run.size() <= longest_measured_run) measure(objects, run);
}

void RunDistances::measure(const std::vector<DesignObject>& objects, std::span<const std::size_t> run) {
  gaps_.resize(run.size() * run.size());
  auto set = [&](std::size_t a, std::size_t b, double gap) {
    gaps_[a * run.size() + b] = gaps_[b * run.size() + a] = gap;
  };
  std::vector<std::optional<RailColumnRecord>> records(run.size());
  std::vector<std::pair<std::size_t, std::size_t>> near_pairs;
  for (std::size_t a = 0; a < run.size(); ++a) {
    for (std::size_t b = a + 1; b < run.size(); ++b) {
      if (has_two_ends(a) && has_two_ends(b)) continue;
      double between_boxes = box_gap(boxes_[a], boxes_[b]);
      set(a, b, between_boxes);
      if (between_boxes > far_apart) continue;
      for (std::size_t i : {a, b}) {
        if (!records[i]) records[i] = object_rail_column(objects[run[i]]);
      }
      near_pairs.emplace_back(a, b);
    }
  }
  constexpr std::size_t pairs_for_a_thread = 32;
  parallel_for(
      near_pairs.size(),
      [&](std::size_t i) {
        auto [a, b] = near_pairs[i];
        set(a, b, object_distance(*records[a], *records[b]));
      },
      1 + near_pairs.size() / pairs_for_a_thread);
}

double RunDistances::gap(std::size_t a, std::size_t b) const {
  return gaps_.empty() ? box_gap(boxes_[a], boxes_[b]) : gaps_[a * boxes_.size() + b];
}

double RunDistances::operator()(RunStep from, RunStep to) const {
  const std::optional<Segment>&a = open_lines_[from.place], &b = open_lines_[to.place];
  if (!a || !b) return gap(from.place, to.place);
  double way = distance(from.backwards ? a->from : a->to, to.backwards ? b->to : b->from);
  return way > longest_hop ? way + price_of_a_cut : way;
}

bool RunDistances::touch(std::size_t a, std::size_t b) const {
  return !(is_line_[a] && is_line_[b]) && gap(a, b) <= touching_gap;
}

std::vector<std::size_t> RunDistances::lines_after(RunStep from) const {
  std::vector<std::size_t> near;
  if (const std::optional<Segment>& line = open_lines_[from.place]) {
    double x = (from.backwards ? line->from : line->to).x;
    auto end = std::ranges::lower_bound(ends_, std::pair{x - longest_hop, std::size_t{0}});
    for (; end != ends_.end() && end->first <= x + longest_hop; ++end) near.push_back(end->second);
    spend(static_cast<double>(near.size()));
  }
  return near;
}

}  // namespace purnel
