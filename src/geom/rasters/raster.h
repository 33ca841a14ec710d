#pragma once

#include <array>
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

/// Round a cell that isn't on the border, from the one in the row before towards the one in the next column.
inline std::array<std::size_t, 8> neighbours_of(std::size_t cell, const Raster& grid) {
  std::size_t before = cell - grid.columns, after = cell + grid.columns;
  return {before, before + 1, cell + 1, after + 1, after, after - 1, cell - 1, before - 1};
}

/// Bit k tells whether the k-th of `neighbours_of` is set.
inline unsigned neighbour_mask(std::size_t cell, const Raster& grid) {
  const std::uint8_t* here = &grid.cells[cell];
  const std::uint8_t *before = here - grid.columns, *after = here + grid.columns;
  return before[0] | before[1] << 1 | here[1] << 2 | after[1] << 3 | after[0] << 4 | after[-1] << 5 |
         here[-1] << 6 | before[-1] << 7;
}

/// The indices of the set cells, rising.
std::vector<std::size_t> set_cells(const Raster& grid);

/// The first cell from `from` on that holds the value; `end` when there is none before it.
std::size_t find_cell(std::span<const std::uint8_t> cells, std::uint8_t value, std::size_t from,
                      std::size_t end);

}  // namespace purnel
