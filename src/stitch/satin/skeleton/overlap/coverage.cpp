#include "stitch/satin/skeleton/overlap/coverage.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/box.h"
#include "geom/rasters/raster.h"

namespace purnel {

namespace {

// In cells of 0.1 mm.
constexpr double most_cells = 36'000'000;
constexpr std::size_t most_bare_cells = 30;
constexpr std::ptrdiff_t depth = 3;
constexpr double reach_of_column = 3.5;  // in whole cells no farther than `depth`, so never off the raster

/// From a cell's index to those of all cells within a column's reach.
std::vector<std::ptrdiff_t> coverage_offsets(std::ptrdiff_t row_size) {
  std::vector<std::ptrdiff_t> offsets;
  for (std::ptrdiff_t down = -depth; down <= depth; ++down) {
    for (std::ptrdiff_t right = -depth; right <= depth; ++right) {
      if (static_cast<double>(down * down + right * right) <= reach_of_column * reach_of_column)
        offsets.push_back(down * row_size + right);
    }
  }
  return offsets;
}

std::size_t count_bare_cells(const Raster& shape, const Raster& covered) {
  auto columns = static_cast<std::ptrdiff_t>(shape.columns), rows = static_cast<std::ptrdiff_t>(shape.rows);
  std::vector<std::ptrdiff_t> offsets = coverage_offsets(columns);
  std::size_t bare = 0;
  for (std::ptrdiff_t row = depth; row + depth < rows; ++row) {
    for (std::ptrdiff_t cell = row * columns + depth; cell + depth < (row + 1) * columns; ++cell) {
      const std::uint8_t *inside = shape.cells.data() + cell, *sewn = covered.cells.data() + cell;
      if (!*inside || *sewn) continue;
      bool is_deep = inside[depth] && inside[-depth] && inside[depth * columns] && inside[-depth * columns];
      bare +=
          is_deep && std::ranges::none_of(offsets, [sewn](std::ptrdiff_t offset) { return sewn[offset]; });
    }
  }
  return bare;
}

}  // namespace

bool columns_cover_shape(const Shape& rings, std::span<const Column> columns) {
  Box box = box_around(rings);
  for (const Column& column : columns)
    box = box_around(box, box_around(box_around(column.rail_a), box_around(column.rail_b)));
  double width = std::ceil(box.max.x - box.min.x) + 1, height = std::ceil(box.max.y - box.min.y) + 1;
  if (!(width * height <= most_cells)) return false;
  spend(width * height / 2);

  Raster shape(box.min, 1, to_count<std::size_t>(width), to_count<std::size_t>(height)), covered = shape;
  fill_rings(rings, shape);
  for (const Column& column : columns) fill_rings(column_outline(column), covered);
  return count_bare_cells(shape, covered) <= most_bare_cells;
}

}  // namespace purnel
