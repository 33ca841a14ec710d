/*
 * Counts how often a way crosses the segments added so far, testing only those filed in the grid
 * cells that the way passes. `add` puts a segment's number into a linked list for each cell it
 * runs through, and `find_crossings` visits cells by the same walk, so the two have to agree on
 * it. Crossings are gathered as positions along the whole path, which `count_clustered_positions`
 * turns into a number. Counting also writes the stamps in `seen_`, so two counts on one object
 * must not run at once.
 */
#include "design/travel/sewn_segments.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/numbers.h"
#include "design/travel/clustered_count.h"

namespace purnel {

namespace {

constexpr std::uint32_t none = 0xffffffff;
constexpr double smallest_cell = 20;
constexpr double most_cells_along = 100;

/// Where the way from `a` to `b` crosses the segment, as a share of its length.
std::optional<double> crossing(Point a, Point b, const Segment& segment) {
  auto [h, l] = segment;
  if (std::fmax(a.x, b.x) < std::fmin(h.x, l.x) || std::fmax(h.x, l.x) < std::fmin(a.x, b.x) ||
      std::fmax(a.y, b.y) < std::fmin(h.y, l.y) || std::fmax(h.y, l.y) < std::fmin(a.y, b.y)) {
    return std::nullopt;
  }
  double side_h = (h.y - a.y) * (b.x - a.x) - (h.x - a.x) * (b.y - a.y);
  double side_l = (l.y - a.y) * (b.x - a.x) - (l.x - a.x) * (b.y - a.y);
  // Both ends have to lie strictly on different sides: a way that only touches an end or runs
  // along the segment gives 0 and doesn't count. Written with `!`, the test refuses NaN too.
  if (!(side_h * side_l < 0)) return std::nullopt;
  double side_a = (a.y - h.y) * (l.x - h.x) - (a.x - h.x) * (l.y - h.y);
  double side_b = (b.y - h.y) * (l.x - h.x) - (b.x - h.x) * (l.y - h.y);
  if (!(side_a * side_b < 0)) return std::nullopt;
  // The signs differ, so the divisor can't be 0. From (0, 0) to (10, 0) across (4, -3)-(4, 3), the
  // sides are 24 and -36, and the share is 24 / 60 = 0.4.
  return side_a / (side_a - side_b);
}

}  // namespace

SewnSegments::SewnSegments(const Box& box) : origin_(box.min) {
  double width = std::fmax(box.max.x - box.min.x, 1);
  double height = std::fmax(box.max.y - box.min.y, 1);
  // An infinite box would give no usable cells. It gets a single one instead, which holds
  // everything because `cell_of` clamps.
  if (!(std::isfinite(width) && std::isfinite(height))) {
    origin_ = {0, 0};
    width = height = 1;
  }
  // The longer side gets about 100 cells, unless they would be smaller than 20: 4000 by 1000 gives
  // cells of 40 in 100 columns and 25 rows, 500 by 500 gives 25 by 25 cells of 20. Sides of at
  // least 1 mean at least one row and column.
  cell_size_ = std::fmax(std::fmax(width, height) / most_cells_along, smallest_cell);
  columns_ = to_count<std::int64_t>(std::ceil(width / cell_size_));
  rows_ = to_count<std::int64_t>(std::ceil(height / cell_size_));
  first_entry_.assign(static_cast<std::size_t>(columns_ * rows_), none);
}

template <class Visit>
void SewnSegments::for_cells(Point from, Point to, const Visit& visit) const {
  auto cell_of = [this](double place, double origin, std::int64_t count) {
    return std::clamp<std::int64_t>(to_count<std::int64_t>(std::floor((place - origin) / cell_size_)), 0,
                                    count - 1);
  };
  // Rows are walked upwards in y. Only the copies are swapped, so callers still measure from their
  // own `from`.
  if (from.y > to.y) std::swap(from, to);
  std::int64_t first_row = cell_of(from.y, origin_.y, rows_);
  std::int64_t last_row = cell_of(to.y, origin_.y, rows_);
  // A level segment stays in one row, where the slope isn't used.
  double slope = to.y > from.y ? (to.x - from.x) / (to.y - from.y) : 0;
  for (std::int64_t row = first_row; row <= last_row; ++row) {
    // The stretch of the segment in this row of cells, a little wider against rounding. The rows at the
    // rim hold everything beyond them too.
    double x0 = from.x;
    double x1 = to.x;
    // With cells of 20 from (0, 0), the segment (5, 10)-(45, 50) covers x 5 to 15 in row 0, 15 to
    // 35 in row 1 and 35 to 45 in row 2: columns 0, then 0 and 1, then 1 and 2.
    if (row > first_row) {
      x0 = from.x + slope * (origin_.y + static_cast<double>(row) * cell_size_ - from.y);
    }
    if (row < last_row) {
      x1 = from.x + slope * (origin_.y + static_cast<double>(row + 1) * cell_size_ - from.y);
    }
    std::int64_t first = cell_of(std::fmin(x0, x1) - 0.01, origin_.x, columns_);
    std::int64_t last = cell_of(std::fmax(x0, x1) + 0.01, origin_.x, columns_);
    for (std::int64_t column = first; column <= last; ++column) {
      visit(static_cast<std::size_t>(row * columns_ + column));
    }
  }
}

void SewnSegments::add(std::span<const Segment> segments) {
  for (const Segment& segment : segments) {
    auto number = static_cast<std::uint32_t>(segments_.size());
    segments_.push_back(segment);
    for_cells(segment.from, segment.to, [&](std::size_t cell) {
      // The new entry goes to the head of the cell's list and points to the old head; `none` ends
      // the list.
      entries_.push_back({number, first_entry_[cell]});
      first_entry_[cell] = static_cast<std::uint32_t>(entries_.size() - 1);
    });
  }
  seen_.resize(segments_.size(), 0);
}

void SewnSegments::find_crossings(Point from, Point to, double walked, std::vector<double>& found) const {
  // A stamp equal to the current number means "already tested". 0 is kept for segments never
  // looked at, so when the number wraps round, old stamps are wiped and it goes on from 1.
  if (++count_number_ == 0) {
    std::fill(seen_.begin(), seen_.end(), 0);
    count_number_ = 1;
  }
  double size = distance(from, to);
  for_cells(from, to, [&](std::size_t cell) {
    for (std::uint32_t entry = first_entry_[cell]; entry != none; entry = entries_[entry].next) {
      std::uint32_t number = entries_[entry].segment;
      // A long segment can share several cells with the way; without the stamp its one crossing
      // would be found again in each.
      if (seen_[number] == count_number_) continue;
      seen_[number] = count_number_;
      std::optional<double> share = crossing(from, to, segments_[number]);
      if (share) found.push_back(walked + size * *share);
    }
  });
}

std::size_t SewnSegments::count_crossings(std::span<const Point> path) const {
  if (segments_.empty()) return 0;
  std::vector<double> found;
  double walked = 0;
  for (std::size_t i = 1; i < path.size(); ++i) {
    // Each leg takes a new stamp number, so a segment crossed by two legs is found twice. `walked`
    // puts both on one scale: a share of 0.4 on a leg of 10 after 30 walked is 34.
    find_crossings(path[i - 1], path[i], walked, found);
    walked += distance(path[i - 1], path[i]);
  }
  return found.empty() ? 0 : count_clustered_positions(std::move(found));
}

std::size_t SewnSegments::count_crossings(Point from, Point to) const {
  const Point path[] = {from, to};
  return count_crossings(path);
}

// The same test without a grid: it looks at each segment once, so it needs no stamps.
std::size_t count_crossings(Point from, Point to, std::span<const Segment> segments) {
  std::vector<double> found;
  double size = distance(from, to);
  for (const Segment& segment : segments) {
    std::optional<double> share = crossing(from, to, segment);
    if (share) found.push_back(size * *share);
  }
  return found.empty() ? 0 : count_clustered_positions(std::move(found));
}

}  // namespace purnel
