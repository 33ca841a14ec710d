/*
 * Fills rings into a raster row by row and finds set cells again. Each edge leaves its crossings
 * with the rows' centre lines; sorted by row and then by x, they are taken in pairs, and the cells
 * between the two of a pair are set. This relies on every crossing being counted exactly once.
 */
#include "geom/rasters/raster.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/budget.h"
#include "base/numbers.h"

namespace purnel {

namespace {

/// Where an edge passes the line through the centres of a row.
struct RowCrossing {
  std::size_t row;
  double x;
};

void add_crossings(Point from, Point to, const Raster& raster, std::vector<RowCrossing>& crossings) {
  auto row_at = [&](double y) { return (y - raster.origin.y) / raster.cell - 0.5; };
  auto first = to_count<std::size_t>(std::floor(row_at(std::fmin(from.y, to.y))));
  auto end = std::min(to_count<std::size_t>(std::ceil(row_at(std::fmax(from.y, to.y))) + 1), raster.rows);
  for (std::size_t row = first; row < end; ++row) {
    double y = raster.origin.y + (static_cast<double>(row) + 0.5) * raster.cell;
    // Half open: an edge from y = 1 to 5 crosses centre lines at 1 and 3 but not at 5, so a corner
    // shared by two edges isn't counted twice. Level edges never pass, which keeps the division
    // from a zero divisor.
    if ((from.y <= y) != (to.y <= y))
      crossings.push_back({row, from.x + (y - from.y) / (to.y - from.y) * (to.x - from.x)});
  }
}

// With cells of 1 from origin 0, the span 1.2 to 3.5 sets columns 1 to 3, whose centres are 1.5,
// 2.5 and 3.5. A span between two neighbouring centres sets nothing.
void fill_between(std::size_t row, double from_x, double to_x, Raster& raster) {
  auto column_at = [&](double x) { return (x - raster.origin.x) / raster.cell - 0.5; };
  auto first = to_count<std::size_t>(std::ceil(column_at(from_x)));
  auto end = std::min(to_count<std::size_t>(std::floor(column_at(to_x)) + 1), raster.columns);
  if (first < end) std::fill_n(&raster.cells[row * raster.columns + first], end - first, 1);
}

}  // namespace

void fill_rings(std::span<const Ring> rings, Raster& raster) {
  std::vector<RowCrossing> crossings;
  for (const Ring& ring : rings) {
    for (std::size_t i = 0; i < ring.size(); ++i)
      add_crossings(ring[i], ring[(i + 1) % ring.size()], raster, crossings);
  }
  spend(static_cast<double>(crossings.size()) * steps_per_point);
  std::ranges::sort(crossings, [](const RowCrossing& a, const RowCrossing& b) {
    return a.row != b.row ? a.row < b.row : total_less(a.x, b.x);
  });
  // Closed rings cross every row an even number of times, so no pair straddles two rows.
  for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
    fill_between(crossings[i].row, crossings[i].x, crossings[i + 1].x, raster);
}

std::vector<std::size_t> set_cells(const Raster& grid) {
  std::vector<std::size_t> found;
  std::size_t end = grid.cells.size();
  // The search jumps over zeros, and the inner loop then takes the whole run of set cells.
  for (std::size_t cell = 0; (cell = find_cell(grid.cells, 1, cell, end)) < end;) {
    for (; cell < end && grid.cells[cell] == 1; ++cell) found.push_back(cell);
  }
  return found;
}

std::size_t find_cell(std::span<const std::uint8_t> cells, std::uint8_t value, std::size_t from,
                      std::size_t end) {
  // `from` must not exceed `end`, or the unsigned difference wraps.
  const void* found = std::memchr(cells.data() + from, value, end - from);
  return found ? static_cast<std::size_t>(static_cast<const std::uint8_t*>(found) - cells.data()) : end;
}

}  // namespace purnel
