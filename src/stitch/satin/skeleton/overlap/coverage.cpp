/*
 * Draws the shape and the columns on two rasters and counts the shape's cells that no column comes
 * near. Both rasters have the same origin and size, so one index means the same place in each.
 * Their box takes in shape, columns and a margin, which lets the search around a cell use plain
 * offsets without checking for the border.
 */
#include "stitch/satin/skeleton/overlap/coverage.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/box.h"
#include "geom/rasters/raster.h"
#include "geom/ring.h"

namespace purnel {

namespace {

// In cells of 0.1 mm.
constexpr double most_cells = 36'000'000;
constexpr double most_bare_cells = 30;
constexpr double most_bare_share = 0.005;  // in a small letter, most_bare_cells are a whole serif
constexpr double reach_of_column = 3.5;
constexpr std::ptrdiff_t margin = 3;  // that reach in whole cells: it stays on a raster with this margin

/// From a cell's index to those of all cells within a column's reach.
std::vector<std::ptrdiff_t> coverage_offsets(std::ptrdiff_t row_size) {
  std::vector<std::ptrdiff_t> offsets;
  for (std::ptrdiff_t down = -margin; down <= margin; ++down) {
    for (std::ptrdiff_t right = -margin; right <= margin; ++right) {
      // 3 down and 1 right gives 10, within 12.25; 3 down and 2 right gives 13 and is out. That
      // leaves 37 offsets, the cell itself among them.
      if (static_cast<double>(down * down + right * right) <= reach_of_column * reach_of_column)
        offsets.push_back(down * row_size + right);
    }
  }
  return offsets;
}

std::size_t count_bare_cells(const Raster& shape, const Raster& covered) {
  std::vector<std::ptrdiff_t> offsets = coverage_offsets(static_cast<std::ptrdiff_t>(shape.columns));
  std::size_t bare = 0;
  for (std::size_t cell = 0; cell < shape.cells.size(); ++cell) {
    const std::uint8_t* sewn = &covered.cells[cell];
    if (!shape.cells[cell] || *sewn) continue;
    bare += std::ranges::none_of(offsets, [sewn](std::ptrdiff_t offset) { return sewn[offset]; });
  }
  return bare;
}

}  // namespace

bool columns_cover_shape(const Shape& rings, std::span<const Column> columns) {
  Box box = box_around(rings);
  for (const Column& column : columns)
    box = box_around(box, box_around(box_around(column.rail_a), box_around(column.rail_b)));
  box = grown(box, margin);
  double width = std::ceil(box.max.x - box.min.x) + 1, height = std::ceil(box.max.y - box.min.y) + 1;
  // Comes before the rasters are made, so that a huge box takes no memory; put this way round, it
  // refuses NaN too.
  if (!(width * height <= most_cells)) return false;
  spend(width * height / 2);

  Raster shape(box.min, 1, to_count<std::size_t>(width), to_count<std::size_t>(height)), covered = shape;
  fill_rings(rings, shape);
  for (const Column& column : columns) fill_rings(column_outline(column), covered);
  // An area of 2,000 cells forgives 10 of them; from 6,000 on the limit stays at 30.
  double forgiven = std::fmin(most_bare_cells, most_bare_share * area_without_holes(rings));
  return static_cast<double>(count_bare_cells(shape, covered)) <= forgiven;
}

}  // namespace purnel
