#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "base/numbers.h"
#include "geom/point.h"

namespace purnel {

/// Square cells over a box, and which of them a straight line passes. Whatever lies beyond the box belongs
/// to the cells at its rim, so two things that touch always have a cell in common.
class SegmentCells {
 public:
  SegmentCells(const Box& box, double smallest_cell, double most_cells_along) : origin_(box.min) {
    double width = std::fmax(box.max.x - box.min.x, 1);
    double height = std::fmax(box.max.y - box.min.y, 1);
    if (!(std::isfinite(width) && std::isfinite(height))) {
      origin_ = {0, 0};
      width = height = 1;
    }
    size_ = std::fmax(std::fmax(width, height) / most_cells_along, smallest_cell);
    columns_ = to_count<std::int64_t>(std::ceil(width / size_));
    rows_ = to_count<std::int64_t>(std::ceil(height / size_));
  }

  std::size_t count() const { return static_cast<std::size_t>(columns_ * rows_); }

  /// Calls `visit(cell)` for every cell that the line may pass.
  template <class Visit>
  void along(Point from, Point to, const Visit& visit) const {
    if (from.y > to.y) std::swap(from, to);
    std::int64_t first_row = cell(from.y, origin_.y, rows_);
    std::int64_t last_row = cell(to.y, origin_.y, rows_);
    double slope = to.y > from.y ? (to.x - from.x) / (to.y - from.y) : 0;
    for (std::int64_t row = first_row; row <= last_row; ++row) {
      // The stretch of the line in this row of cells, a little wider against rounding.
      double x0 = from.x;
      double x1 = to.x;
      if (row > first_row) x0 += slope * (origin_.y + static_cast<double>(row) * size_ - from.y);
      if (row < last_row) x1 = from.x + slope * (origin_.y + static_cast<double>(row + 1) * size_ - from.y);
      visit_row(row, std::fmin(x0, x1) - 0.01, std::fmax(x0, x1) + 0.01, visit);
    }
  }

  /// Calls `visit(cell)` for every cell that lies within `reach` of a point.
  template <class Visit>
  void around(Point point, double reach, const Visit& visit) const {
    std::int64_t last_row = cell(point.y + reach, origin_.y, rows_);
    for (std::int64_t row = cell(point.y - reach, origin_.y, rows_); row <= last_row; ++row) {
      visit_row(row, point.x - reach, point.x + reach, visit);
    }
  }

 private:
  std::int64_t cell(double place, double origin, std::int64_t count) const {
    return std::clamp<std::int64_t>(to_count<std::int64_t>(std::floor((place - origin) / size_)), 0,
                                    count - 1);
  }

  template <class Visit>
  void visit_row(std::int64_t row, double from, double to, const Visit& visit) const {
    std::int64_t last = cell(to, origin_.x, columns_);
    for (std::int64_t column = cell(from, origin_.x, columns_); column <= last; ++column) {
      visit(static_cast<std::size_t>(row * columns_ + column));
    }
  }

  Point origin_;
  double size_ = 1;
  std::int64_t columns_ = 1;
  std::int64_t rows_ = 1;
};

}  // namespace purnel
