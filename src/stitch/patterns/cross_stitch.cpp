#include "stitch/patterns/cross_stitch.h"

#include <cmath>

#include "base/budget.h"
#include "stitch/patterns/clip_area.h"

namespace purnel {

namespace {

constexpr double most_cells = 1'000'000;

/// `lefts` holds the left sides of neighbouring cells.
Polyline crosses(const std::vector<double>& lefts, double top, double cell) {
  spend(4 * static_cast<double>(lefts.size()) * steps_per_point);
  double bottom = top + cell;
  Polyline line;
  line.reserve(4 * lefts.size());
  for (double left : lefts) {
    line.push_back({left, bottom});
    line.push_back({left + cell, top});
  }
  for (auto left = lefts.rbegin(); left != lefts.rend(); ++left) {
    line.push_back({*left + cell, bottom});
    line.push_back({*left, top});
  }
  return line;
}

}  // namespace

std::optional<std::vector<Polyline>> cross_stitch(std::span<const Ring> rings, FillRule rule, double cell) {
  std::vector<Polyline> lines;
  Box box = box_around(rings);
  if (is_empty(box) || !(std::isfinite(cell) && cell > 0)) return lines;
  Point first{std::floor(box.min.x / cell), std::floor(box.min.y / cell)};
  Point count = Point{std::ceil(box.max.x / cell), std::ceil(box.max.y / cell)} - first;
  if (!(count.x <= most_cells && count.y <= most_cells && count.x * count.y <= most_cells))
    return std::nullopt;
  spend(count.x * count.y);

  ClipArea area(rings, rule);
  std::vector<double> lefts;
  for (double row = 0; row < count.y; ++row) {
    double top = (first.y + row) * cell;
    // The cell after the last one is outside, and ends the row's last line.
    for (double column = 0; column <= count.x; ++column) {
      double left = (first.x + column) * cell;
      if (area.holds_point({left + cell / 2, top + cell / 2})) {
        lefts.push_back(left);
      } else if (!lefts.empty()) {
        lines.push_back(crosses(lefts, top, cell));
        lefts.clear();
      }
    }
  }
  return lines;
}

}  // namespace purnel
