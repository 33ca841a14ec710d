#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Square cells over a shape, row by row, each 0 or 1.
struct Raster {
  Raster(Point low_corner, double cell_size, std::size_t column_count, std::size_t row_count)
      : origin(low_corner), cell(cell_size), columns(column_count), rows(row_count), cells(columns * rows) {}

  Point centre(std::size_t index) const {
    return origin + cell * Point{static_cast<double>(index % columns) + 0.5,
                                 static_cast<double>(index / columns) + 0.5};
  }

  Point origin;
  double cell;
  std::size_t columns;
  std::size_t rows;
  std::vector<std::uint8_t> cells;
};

/// Sets the cells whose centres lie inside the rings by the even-odd rule, or on their left or right sides.
/// Clears none.
void fill_rings(std::span<const Ring> rings, Raster& raster);

}  // namespace purnel
