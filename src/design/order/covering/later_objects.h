#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// What it costs to keep one that was found. For a page of shapes under another page that is all of them.
inline constexpr double steps_per_kept_pair = 4;

/// Finds the objects near a place that are sewn after another one, however many there are.
///
/// Objects are filed by their boxes in square cells over the whole design. Large ones would stand in
/// nearly every cell, and have one list of their own. The tracer's `BoxGrid` makes its cells larger instead,
/// so that one cell's list answers for a point.
class LaterObjects {
 public:
  /// `boxes` has one box for each place in the sewing order; empty ones are never found.
  explicit LaterObjects(std::vector<Box> boxes);

  /// The places after `position` whose boxes meet `box`, in sewing order.
  std::vector<std::size_t> find(std::size_t position, const Box& box) const;

 private:
  struct Range {
    std::size_t first;
    std::size_t last;
  };
  Range cells(double low, double high, double origin, std::size_t count) const;

  std::vector<Box> boxes_;
  Point origin_;
  double cell_size_ = 1;
  std::size_t columns_ = 1;
  std::size_t rows_ = 1;
  std::vector<std::vector<std::uint32_t>> places_;  // of each cell, rising
  std::vector<std::uint32_t> large_;                // rising
};

}  // namespace purnel
