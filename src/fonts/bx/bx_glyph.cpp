/*
 * Works out the area a letter covers from its stitch lines. They are sampled into a grid of cells,
 * narrow gaps are closed by growing and shrinking, and the contours are traced back into font
 * units and simplified. The cell count is checked before a grid is allocated, and a plain
 * rectangle stands in where no outline results. The result is kept in the glyph after the first
 * request.
 */
#include "fonts/bx/bx_glyph.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "geom/box.h"
#include "geom/rasters/raster.h"
#include "geom/simplify.h"
#include "tracer/outlines/mask_contours.h"

namespace purnel {

namespace {

// In font units:
constexpr double cell_size = 10;
constexpr double longest_stitch = 480;  // a longer one is a move across the letter, and covers nothing
constexpr double outline_tolerance = 6;

// In cells:
constexpr std::size_t margin = 3;
constexpr std::size_t most_cells = 4'000'000;
constexpr std::int64_t least_area = 4;

std::size_t cell_of(double offset) {
  return to_count<std::uint32_t>(offset / cell_size) + margin;
}

// The last cell drawn on, itself, and an empty margin after it: a size of 200 ends in cell 23 and
// needs 27 cells.
std::size_t cells_across(double size) {
  return cell_of(size) + 1 + margin;
}

void draw_stitch(Point from, Point to, Point corner, Raster& grid) {
  double size = distance(from, to);
  if (size > longest_stitch) return;
  // Samples lie at most half a cell apart, so a stitch leaves no holes: 40 units take 8 steps and
  // 9 samples. At least one step avoids dividing by zero for a stitch without length.
  double steps = std::max(std::ceil(size / (cell_size / 2)), 1.0);
  for (double step = 0; step <= steps; ++step) {
    Point offset = from + step / steps * (to - from) - corner;
    grid.cells.at(cell_of(offset.x) + grid.columns * cell_of(offset.y)) = 1;
  }
}

Raster drawn_stitches(const BxGlyph& glyph) {
  Point size = box_size(glyph.box);
  Raster grid(grown(glyph.box, margin * cell_size).min, cell_size, cells_across(size.x),
              cells_across(size.y));
  for (const Polyline& line : glyph.stitch_lines) {
    for (std::size_t i = 1; i < line.size(); ++i) draw_stitch(line[i - 1], line[i], glyph.box.min, grid);
  }
  return grid;
}

/// A cell is set where so many are among itself and its four neighbours. The margin keeps the rim empty.
Raster bx_glyph_grid(const Raster& grid, int least_set) {
  Raster result(grid.origin, grid.cell, grid.columns, grid.rows);
  const std::vector<std::uint8_t>& cells = grid.cells;
  // Leaving out the first and last row keeps the neighbours above and below within the array. At
  // the row ends, left and right reach into the adjacent row, which does no harm while the margin
  // is empty.
  for (std::size_t i = grid.columns; i + grid.columns < cells.size(); ++i) {
    int set = cells[i] + cells[i - 1] + cells[i + 1] + cells[i - grid.columns] + cells[i + grid.columns];
    result.cells[i] = set >= least_set;
  }
  return result;
}

/// Grown by a cell and shrunk again, which closes the gaps between neighbouring stitches.
Raster closed(const Raster& grid) {
  // With long upright runs in columns 3 and 5, growing fills columns 2 to 6. Shrinking then keeps
  // 4, whose neighbours are all set, and takes 2 and 6 away again.
  constexpr int any = 1, all = 5;
  return bx_glyph_grid(bx_glyph_grid(grid, any), all);
}

Shape traced(const Raster& grid) {
  Shape rings;
  auto add = [&](const PixelRing& ring) {
    Ring& points = rings.emplace_back();
    for (PixelCorner point : ring.points)
      points.push_back(grid.origin + Point{point.x * grid.cell, point.y * grid.cell});
  };
  for (const PixelContour& region : mask_contours(grid.cells, grid.columns, grid.rows)) {
    if (region.pixel_count < least_area) continue;
    add(region.outer);
    for (const PixelRing& hole : region.holes) {
      // The area is doubled, so the least of 4 cells is compared as 8; its sign may depend on the
      // ring's direction.
      if (std::abs(hole.doubled_area) >= 2 * least_area) add(hole);
    }
  }
  return rings;
}

}  // namespace

const Shape& BxGlyph::fill() const {
  // The flag sits behind a pointer because a `once_flag` can't be moved, while glyphs are. A glyph
  // that was moved from has no flag left and must not be asked. If the work throws, the next call
  // tries again.
  std::call_once(*fill_asked_, [this] { fill_ = bx_glyph_fill_rings(*this); });
  return fill_;
}

Shape bx_glyph_fill_rings(const BxGlyph& glyph) {
  if (bx_glyph_cells(glyph) > 0) {
    Shape rings = simplify_rings(traced(closed(drawn_stitches(glyph))), outline_tolerance);
    if (!rings.empty()) return rings;
  }
  // Grown by a cell, so that even a box without width or height gets an area.
  auto [min, max] = grown(glyph.box, cell_size);
  return {{min, {max.x, min.y}, max, {min.x, max.y}}};
}

std::size_t bx_glyph_cells(const BxGlyph& glyph) {
  Point size = box_size(glyph.box);
  std::size_t columns = cells_across(size.x), rows = cells_across(size.y);
  // Dividing avoids a product that could overflow; `rows` is never 0, as the margins alone give it
  // some. For 5,000 by 1,000 cells the limit is 4,000 columns, so the answer is 0.
  return columns <= most_cells / rows ? columns * rows : 0;
}

}  // namespace purnel
