#pragma once

#include <array>
#include <cstddef>

#include "stitch/satin/skeleton/grid/raster.h"

namespace purnel {

/// A raster whose set cells form lines one cell wide. None of them lies on its border.
using SkeletonGrid = Raster;

/// The cells along the middle of a shape: what is left of its raster when it is peeled from all sides without
/// ever breaking it. Maybe none. `rings` holds the outline first; the caller sees to a sensible cell count.
SkeletonGrid skeleton_cells(const Shape& rings, double cell);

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

}  // namespace purnel
