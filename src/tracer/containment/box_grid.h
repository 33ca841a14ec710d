#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/point.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

/// Which boxes lie near this place of a picture? They are filed in square cells, about one for each box, but
/// large enough that a box is in no more than 32 of them on average. What lies beyond the picture is in the
/// outermost cells.
class BoxGrid {
 public:
  struct Entry {
    std::size_t index;
    Box box;
  };

  BoxGrid(std::span<const Entry> entries, PixelGrid picture);

  /// The indices of all boxes that hold the point, among others, in the order in which they were given.
  std::span<const std::size_t> at(Point point) const;

  /// The indices below `end` of all boxes that meet this one, among others, each once.
  std::vector<std::size_t> near(const Box& box, std::size_t end) const;

 private:
  PixelBox cells_under(const Box& box) const;

  double side_ = 1;
  PixelGrid cells_;
  std::vector<std::vector<std::size_t>> filed_;
};

}  // namespace purnel
