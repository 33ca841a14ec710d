/*
 * Measures how much of a shape's inside a set of columns leaves bare. The constructor lays a grid
 * over the shape's box and lists the deep cells in `inner_`. Each count then starts with a fresh
 * array of marks, marks the cells near its rungs or stitches through `mark_line` and `mark_near`,
 * and counts the listed cells that are still unmarked. The counts don't change the grid. For rings
 * without points, or ones that aren't sewable, the grid has no cells and every count is 0.
 */
#include "stitch/satin/judging/interior_grid.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_measures.h"

namespace purnel {

namespace {

constexpr double reach_of_thread = 2;

/// The points of a grid, row by row, that lie inside a shape: what `shape_contains` says of each, for all at
/// once. In each row that an edge crosses it marks the last point on its left. A point is inside when the
/// marks from there on are odd in number.
std::vector<std::uint8_t> points_inside(std::span<const Ring> rings, Point first, double step,
                                        std::size_t columns, std::size_t rows) {
  spend(static_cast<double>(columns * rows) / 6);
  std::vector<std::uint8_t> inside(columns * rows);
  auto place = [step](double from, std::size_t i) { return from + static_cast<double>(i) * step; };
  auto cross_rows = [&](Point from, Point to) {
    // With every edge running upwards, `is_left` means the same for all. A level edge crosses no
    // row, because a row must satisfy from.y <= y < to.y; so the division by the height below is
    // never by zero.
    if (from.y > to.y) std::swap(from, to);
    // The division is a first guess, which the loops correct with the same `place` that the
    // crossing test uses. As the lower end belongs to an edge and the upper one doesn't, a row
    // through a vertex between two rising edges is crossed once, not twice.
    auto row = to_count<std::size_t>((from.y - first.y) / step);
    while (row > 0 && place(first.y, row - 1) >= from.y) --row;
    while (row < rows && place(first.y, row) < from.y) ++row;
    for (; row < rows && place(first.y, row) < to.y; ++row) {
      double y = place(first.y, row);
      auto is_left = [&](std::size_t column) {
        return (to.x - from.x) * (y - from.y) - (place(first.x, column) - from.x) * (to.y - from.y) > 0;
      };
      double x = from.x + (to.x - from.x) * ((y - from.y) / (to.y - from.y));
      // Becomes the number of points in the row that are left of the edge. Here too the quotient
      // is a guess, and the sign test in `is_left` settles it.
      std::size_t end = std::min(to_count<std::size_t>((x - first.x) / step), columns);
      while (end > 0 && !is_left(end - 1)) --end;
      while (end < columns && is_left(end)) ++end;
      // Flipping rather than setting lets two edges that pass between the same two points cancel
      // out.
      if (end > 0) inside[row * columns + end - 1] ^= 1;
    }
  };
  for (const Ring& ring : rings) {
    for (std::size_t i = 0; ring.size() >= 3 && i < ring.size(); ++i)
      cross_rows(ring[i], ring[i + 1 == ring.size() ? 0 : i + 1]);
  }
  // Sums up the marks from right to left, modulo 2. Marks 0 1 0 1 0, from edges after the second
  // and the fourth point, become 0 0 1 1 0: the two points between the edges are inside. `columns`
  // must be at least 1, or the start of the loop would wrap.
  for (std::size_t row = 0; row < rows; ++row) {
    for (std::size_t column = columns - 1; column > 0; --column)
      inside[row * columns + column - 1] ^= inside[row * columns + column];
  }
  return inside;
}

}  // namespace

InteriorGrid::InteriorGrid(std::span<const Ring> rings) {
  constexpr double most_cells = 4'000'000;
  constexpr double depth = 3;
  Polyline points;
  for (const Ring& ring : rings) points.insert(points.end(), ring.begin(), ring.end());
  if (points.empty() || !is_sewable(points)) return;
  Box box = box_around(points);
  double width = box.max.x - box.min.x, height = box.max.y - box.min.y;
  origin_ = box.min;
  // A box of 1000 by 1000 keeps cells of 1; one of 4000 by 4000 gets cells of about 2, which holds
  // the number of cells near the limit.
  cell_ = std::fmax(std::sqrt((width + 1) * (height + 1) / most_cells), 1);
  // The extra column, like the extra row, leaves at least one cell even where the box has no
  // extent.
  columns_ = to_count<std::size_t>(std::ceil(width / cell_)) + 1;
  rows_ = to_count<std::size_t>(std::ceil(height / cell_)) + 1;

  std::vector<std::uint8_t> deep(columns_ * rows_, 1);
  Point first = origin_ + Point{0.5 * cell_, 0.5 * cell_};
  // A cell is deep when its centre and the points 3 to each side, above and below are all inside.
  // An upright stroke therefore has to be more than 6 wide to have any deep cells.
  for (Point shift : {Point{0, 0}, Point{depth, 0}, Point{-depth, 0}, Point{0, depth}, Point{0, -depth}}) {
    std::vector<std::uint8_t> inside = points_inside(rings, first + shift, cell_, columns_, rows_);
    for (std::size_t i = 0; i < deep.size(); ++i) deep[i] &= inside[i];
  }
  for (std::size_t i = 0; i < deep.size(); ++i)
    if (deep[i]) inner_.push_back(static_cast<std::uint32_t>(i));
}

void InteriorGrid::mark_near(Point point, Marks& marks) const {
  double radius = reach_of_thread / cell_;
  // From here on lengths are in cells, so that floor gives the cell that holds the point.
  Point at = (point - origin_) / cell_;
  auto reach = to_count<std::int64_t>(std::ceil(radius));
  auto column = to_count<std::int64_t>(std::floor(at.x)), row = to_count<std::int64_t>(std::floor(at.y));
  // Signed numbers are needed here: a point near or beyond the border gives negative cells, which
  // are cut off at 0. In a grid without cells the last row is -1 and the loop doesn't run.
  auto last_row = std::min(row + reach, static_cast<std::int64_t>(rows_) - 1);
  auto last_column = std::min(column + reach, static_cast<std::int64_t>(columns_) - 1);
  for (std::int64_t y = std::max<std::int64_t>(row - reach, 0); y <= last_row; ++y) {
    for (std::int64_t x = std::max<std::int64_t>(column - reach, 0); x <= last_column; ++x) {
      Point way = Point{static_cast<double>(x) + 0.5, static_cast<double>(y) + 0.5} - at;
      if (dot(way, way) <= radius * radius)
        marks[static_cast<std::size_t>(y) * columns_ + static_cast<std::size_t>(x)] = 1;
    }
  }
}

void InteriorGrid::mark_line(Point from, Point to, Marks& marks) const {
  // Steps of about 1 are half the reach of the thread, so the marked discs overlap along the line.
  // The number of steps must not be 0, as the loop divides by it.
  std::size_t steps = count_pieces(distance(from, to), 1);
  for (std::size_t i = 0; i <= steps; ++i)
    mark_near(from + static_cast<double>(i) / static_cast<double>(steps) * (to - from), marks);
}

std::size_t InteriorGrid::count_unmarked(const Marks& marks) const {
  return static_cast<std::size_t>(
      std::count_if(inner_.begin(), inner_.end(), [&marks](std::uint32_t cell) { return marks[cell] == 0; }));
}

std::size_t InteriorGrid::count_uncovered_cells(std::span<const Column> columns) const {
  Marks marks(columns_ * rows_);
  for (const Column& column : columns)
    for (const Rung& rung : sample_rungs(column, 4)) mark_line(rung.a, rung.b, marks);
  return count_unmarked(marks);
}

std::size_t InteriorGrid::count_uncovered_cells_sewn(std::span<const Column> columns) const {
  Marks marks(columns_ * rows_);
  for (const Column& column : columns)
    for (const Rung& rung : sample_leaned_rungs(column, 3.5, 0)) mark_line(rung.a, rung.b, marks);
  return count_unmarked(marks);
}

std::size_t InteriorGrid::count_uncovered_cells_stitched(std::span<const Column> columns) const {
  Marks marks(columns_ * rows_);
  for (const Column& column : columns) {
    // Each pair of successive needle points is taken as a line of thread, so whatever joins two of
    // them covers cells too.
    Polyline stitches = sew_with_default_satin(column);
    for (std::size_t i = 1; i < stitches.size(); ++i) mark_line(stitches[i - 1], stitches[i], marks);
  }
  return count_unmarked(marks);
}

}  // namespace purnel
