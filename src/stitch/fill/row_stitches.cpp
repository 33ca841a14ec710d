#include "stitch/fill/row_stitches.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"

namespace purnel {

namespace {

constexpr double same_place = 1e-6;

/// The order in which a block's segments are sewn: one after the other, or in several passes that each
/// leave out rows, so that every stitch from row to row is long enough.
std::vector<std::size_t> visiting_order(std::size_t count, std::size_t step) {
  std::vector<std::size_t> order;
  order.reserve(count);
  for (std::size_t pass = 0; pass < std::min(step, count); ++pass) {
    auto start = static_cast<std::ptrdiff_t>(order.size());
    for (std::size_t i = pass; i < count; i += step) order.push_back(i);
    if (pass == 0) continue;
    if (pass % 2 == 1) std::reverse(order.begin() + start, order.end());
    // The way into the pass has to be long enough as well.
    std::size_t last = order[static_cast<std::size_t>(start) - 1];
    auto is_far = [&](std::size_t i) { return (i > last ? i - last : last - i) >= step; };
    auto entry = std::find_if(order.begin() + start, order.end(), is_far);
    if (entry != order.end()) std::reverse(order.begin() + start, entry + 1);
  }
  return order;
}

}  // namespace

RowStitcher::RowStitcher(const FillSettings& settings, const MotifCrossings& motif)
    : settings_(settings),
      motif_(motif),
      step_(row_step(settings)),
      margin_(std::fmax(settings.min_stitch, std::min(0.25 * settings.len, 5.0))) {}

Polyline RowStitcher::stitch_block(const RowBlock& block) {
  run_.clear();
  std::size_t size = expected_size(block);
  spend(static_cast<double>(size) * steps_per_point);
  run_.reserve(size);
  std::vector<std::size_t> order = visiting_order(block.segments.size(), step_);
  for (std::size_t place = 0; place < order.size(); ++place) {
    const RowSegment& segment = block.segments[order[place]];
    Pass pass{segment, (place % 2 == 0) != block.reversed};
    find_inner_points(segment);
    if (place == 0) {
      run_.push_back({pass.from(), segment.y});
    } else if (distance(run_.back(), {pass.from(), segment.y}) < settings_.min_stitch) {
      turn_short(pass);
    } else {
      if (step_ > 1) pass_rows_between(block, order[place - 1], order[place], pass.forward);
      turn_into(pass);
    }
    if (pass.forward) {
      for (double x : inner_) stitch_to({x, segment.y});
    } else {
      for (auto x = inner_.rbegin(); x != inner_.rend(); ++x) stitch_to({*x, segment.y});
    }
    stitch_to({pass.to(), segment.y});
  }
  return std::move(run_);
}

/// About as many points as the run will have: growing step by step costs more than sewing it.
std::size_t RowStitcher::expected_size(const RowBlock& block) const {
  double size = 0;
  for (const RowSegment& segment : block.segments)
    size += (segment.x_end - segment.x_start) / settings_.len + 2;
  return to_count<std::size_t>(size);
}

void RowStitcher::find_inner_points(const RowSegment& segment) {
  double length = settings_.len;
  std::int64_t period = std::max<std::int64_t>(settings_.stagger, 1);
  std::int64_t row = segment.row % period;
  if (row < 0) row += period;
  double phase = static_cast<double>(row) * length / static_cast<double>(period);
  double low = segment.x_start + margin_;
  double high = segment.x_end - margin_;
  inner_.clear();
  auto last = to_count<std::int64_t>(std::floor((high - phase) / length));
  for (auto j = to_count<std::int64_t>(std::ceil((low - phase) / length)); j <= last; ++j) {
    inner_.push_back(phase + static_cast<double>(j) * length);
  }
  if (!motif_.empty()) merge_motif(segment, low, high);
}

/// Puts the motif's points among those of the grid; a grid point too near to one gives way.
void RowStitcher::merge_motif(const RowSegment& segment, double low, double high) {
  auto row = motif_.find(segment.row);
  if (row == motif_.end()) return;
  double gap = std::fmax(settings_.min_stitch, 1.0);
  std::vector<double> points;
  for (auto x = std::lower_bound(row->second.begin(), row->second.end(), low); x != row->second.end(); ++x) {
    if (*x > high) break;
    if (points.empty() || *x - points.back() >= gap) points.push_back(*x);
  }

  double room = std::fmax(0.3 * settings_.len, settings_.min_stitch);
  std::vector<double> merged;
  auto next = points.begin();
  for (double x : inner_) {
    while (next != points.end() && *next < x) merged.push_back(*next++);
    bool is_free =
        (next == points.begin() || x - *(next - 1) >= room) && (next == points.end() || *next - x >= room);
    if (is_free) merged.push_back(x);
  }
  merged.insert(merged.end(), next, points.end());
  inner_ = std::move(merged);
}

/// The way to the next row is shorter than a stitch may be: the new row starts a little further in, or
/// one of the two ends gives way.
void RowStitcher::turn_short(const Pass& pass) {
  double y = pass.segment.y;
  double least = settings_.min_stitch;
  Point last = run_.back();
  double from = pass.from();
  double sign = pass.sign();
  double rise = y - last.y;
  double shift =
      std::max(std::sqrt(std::max(least * least - rise * rise, 0.0)) - (from - last.x) * sign, 0.0) + 0.01;
  Point start{from + sign * shift, y};
  double first_inner = inner_.empty() ? pass.to() : pass.forward ? inner_.front() : inner_.back();
  bool has_room = (first_inner - start.x) * sign >= least && shift <= 0.25 * std::abs(pass.to() - from) &&
                  distance(last, start) >= least;
  if (has_room) {
    run_.push_back(start);
  } else if (pass.forward ? last.x > from : from > last.x) {
    run_.back() = {from, y};
  }
}

/// On a pass that leaves out rows, the way to the next segment touches the ends of those that belong to it.
void RowStitcher::pass_rows_between(const RowBlock& block, std::size_t from, std::size_t to, bool forward) {
  std::size_t rows = to > from ? to - from : from - to;
  for (std::size_t i = 1; i < rows / step_; ++i) {
    const RowSegment& segment = block.segments[to > from ? from + i * step_ : from - i * step_];
    Point side{forward ? segment.x_start : segment.x_end, segment.y};
    if (distance(run_.back(), side) > same_place) stitch_to(side);
  }
}

void RowStitcher::turn_into(const Pass& pass) {
  const RowSegment& segment = pass.segment;
  auto go_to = [&](Point to) {
    if (distance(run_.back(), to) > same_place) stitch_to(to);
  };
  if (step_ == 1 && segment.detour) {
    Point last = run_.back();
    double across = std::min(std::max(last.x, segment.x_start), segment.x_end);
    go_to({across, last.y});
    go_to({across, segment.y});
  }
  go_to({pass.from(), segment.y});
}

/// Appends the point, and before it as many more as it takes for no stitch to be too long.
void RowStitcher::stitch_to(Point to) {
  // A stitch of exactly the full length must not count as longer because of its last bit.
  constexpr double allowance = 1e-6;
  Point from = run_.back();
  double stitches = distance(from, to) / settings_.len;
  if (stitches > 1 + allowance) {
    auto count = to_count<std::size_t>(std::ceil(stitches - allowance));
    for (std::size_t i = 1; i < count; ++i) {
      run_.push_back(from + static_cast<double>(i) / static_cast<double>(count) * (to - from));
    }
  }
  run_.push_back(to);
}

}  // namespace purnel
