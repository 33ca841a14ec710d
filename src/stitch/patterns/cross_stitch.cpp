#include "stitch/patterns/cross_stitch.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "base/budget.h"
#include "base/numbers.h"
#include "stitch/pattern_limits.h"
#include "stitch/patterns/clip_area.h"

namespace purnel {

namespace {

/// Where cells meet, counted in cells.
struct Corner {
  int x = 0;
  int y = 0;
};

/// Whether all edges run across or straight down, as those of squares do.
bool is_made_of_squares(std::span<const Ring> rings) {
  constexpr double rounded = 0.2;
  return std::ranges::all_of(rings, [](const Ring& ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Point edge = ring[i] - ring[(i + 1) % ring.size()];
      if (std::min(std::abs(edge.x), std::abs(edge.y)) > rounded) return false;
    }
    return true;
  });
}

/// Cross stitch is drawn on squares. Where these lie half a cell beside the canvas, their edges run through
/// the middles of cells, and rounding would decide what is sewn. So the place that decides lies this far
/// right of the middle and below it: then each square gets one cell.
double beside_middle(std::span<const Ring> rings, double cell) {
  return is_made_of_squares(rings) ? cell / 10 : 0.05;
}

std::vector<CellRun> cells_inside(const ClipArea& area, Corner first, Corner end, double cell, double place) {
  std::vector<CellRun> runs;
  for (int y = first.y; y < end.y; ++y) {
    bool goes_on = false;
    for (int x = first.x; x < end.x; ++x) {
      bool is_inside = area.holds_point({x * cell + place, y * cell + place});
      if (is_inside && !goes_on) runs.push_back({y, x, x});
      if (is_inside) ++runs.back().right;
      goes_on = is_inside;
    }
  }
  return runs;
}

/// Sews the cells from a corner to the end of their run, one half of each cross on the way there and the
/// other on the way back, to the corner above or below the first.
void sew_half_of_run(Corner from, int end, int other_y, std::vector<Corner>& way) {
  if (from.x == end) return way.push_back({from.x, other_y});
  int step = end < from.x ? -1 : 1;
  for (int x = from.x; x != end; x += step) way.insert(way.end(), {{x + step, other_y}, {x + step, from.y}});
  for (int x = end; x != from.x; x -= step) way.insert(way.end(), {{x - step, other_y}, {x - step, from.y}});
  way.pop_back();
}

/// Sews a run from one of its corners and back there. Whichever that is, the same half of each cross is on
/// top.
std::vector<Corner> way_round(const CellRun& run, Corner from) {
  std::vector<Corner> way;
  way.reserve(4 * static_cast<std::size_t>(run.right - run.left) + 2);
  bool at_top = from.y == run.row;
  Corner opposite{from.x, at_top ? run.row + 1 : run.row};
  sew_half_of_run(from, at_top ? run.left : run.right, opposite.y, way);
  sew_half_of_run(opposite, at_top ? run.right : run.left, from.y, way);
  return way;
}

/// Sews runs that touch in one go: wherever the way round one meets another, it goes round that one first.
class CrossWalk {
 public:
  explicit CrossWalk(std::vector<CellRun> runs) : runs_(std::move(runs)), is_sewn_(runs_.size()) {}

  std::vector<std::vector<Corner>> sew_all() {
    std::vector<std::vector<Corner>> lines;
    for (std::size_t i = 0; i < runs_.size(); ++i) {
      if (!is_sewn_[i]) lines.push_back(sew_from(i));
    }
    return lines;
  }

 private:
  struct Way {
    std::vector<Corner> corners;
    std::size_t next = 0;
  };

  std::vector<Corner> sew_from(std::size_t run) {
    std::vector<Corner> line = {{runs_[run].left, runs_[run].row}};
    enter(run, line[0]);
    while (!open_.empty()) {
      Way& way = open_.back();
      if (way.next == way.corners.size()) {
        open_.pop_back();
        continue;
      }
      Corner at = way.corners[way.next++];
      line.push_back(at);
      enter_run_in(at.y - 1, at);
      enter_run_in(at.y, at);
    }
    return line;
  }

  void enter(std::size_t run, Corner at) {
    is_sewn_[run] = true;
    open_.push_back({way_round(runs_[run], at)});
    spend(static_cast<double>(open_.back().corners.size()) * 2 * steps_per_point);
  }

  void enter_run_in(int row, Corner at) {
    auto lies_before = [&](Corner corner, const CellRun& run) {
      return std::tie(row, corner.x) < std::tie(run.row, run.left);
    };
    auto after = std::upper_bound(runs_.begin(), runs_.end(), at, lies_before);
    if (after == runs_.begin()) return;
    const CellRun& run = *--after;
    auto i = static_cast<std::size_t>(after - runs_.begin());
    if (run.row == row && run.right >= at.x && !is_sewn_[i]) enter(i, at);
  }

  std::vector<CellRun> runs_;
  std::vector<bool> is_sewn_;
  std::vector<Way> open_;
};

}  // namespace

std::optional<std::vector<CellRun>> cells_with_crosses(std::span<const Ring> rings, FillRule rule,
                                                       double cell) {
  Box box = box_around(rings);
  if (is_empty(box) || !(std::isfinite(cell) && cell > 0)) return std::vector<CellRun>();
  Point first{std::floor(box.min.x / cell), std::floor(box.min.y / cell)};
  Point end{std::ceil(box.max.x / cell), std::ceil(box.max.y / cell)};
  Point count = end - first;
  constexpr double most_cells = most_cross_cells.number;
  if (!(count.x <= most_cells && count.y <= most_cells && count.x * count.y <= most_cells))
    return std::nullopt;
  spend(count.x * count.y);

  Corner low{to_count<int>(first.x), to_count<int>(first.y)},
      high{to_count<int>(end.x), to_count<int>(end.y)};
  return cells_inside(ClipArea(rings, rule), low, high, cell, cell / 2 + beside_middle(rings, cell));
}

std::optional<std::vector<Polyline>> cross_stitch(std::span<const Ring> rings, FillRule rule, double cell) {
  std::optional<std::vector<CellRun>> cells = cells_with_crosses(rings, rule, cell);
  if (!cells) return std::nullopt;
  std::vector<Polyline> lines;
  CrossWalk walk(*std::move(cells));
  for (const std::vector<Corner>& way : walk.sew_all()) {
    Polyline& line = lines.emplace_back();
    line.reserve(way.size());
    for (Corner corner : way) line.push_back({corner.x * cell, corner.y * cell});
  }
  return lines;
}

}  // namespace purnel
