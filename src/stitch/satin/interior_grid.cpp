/*
 * Measures how much of a shape's inside is left bare by columns. The constructor lays a grid over
 * the rings and lists the cells well inside; each count then marks the cells near its lines of
 * thread and returns how many listed cells stay unmarked. The marks belong to the one count and
 * the grid doesn't change, so it can serve many sets of columns. The three counts differ only in
 * the lines they draw.
 */
#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "geom/winding.h"
#include "stitch/satin/column_measures.h"
#include "stitch/satin/rungs.h"

namespace purnel {

namespace {

constexpr double reach_of_thread = 2;

}  // namespace

InteriorGrid::InteriorGrid(std::span<const Ring> rings) {
  constexpr double most_cells = 4'000'000;
  constexpr double depth = 3;
  Polyline points;
  for (const Ring& ring : rings) points.insert(points.end(), ring.begin(), ring.end());
  // With no cells listed, each count comes out as 0.
  if (points.empty() || !is_sewable(points)) return;
  Box box = box_around(points);
  double width = box.max.x - box.min.x, height = box.max.y - box.min.y;
  origin_ = box.min;
  // Cells are 1 wide, or wider when the box would need more than about 4 million of them: 3000 by
  // 2000 gives the root of 1.5, about 1.23.
  cell_ = std::fmax(std::sqrt((width + 1) * (height + 1) / most_cells), 1);
  // One extra, so that a point on the far edge still has a cell: a width of 10 with cells of 1
  // needs columns 0 to 10.
  columns_ = to_count<std::size_t>(std::ceil(width / cell_)) + 1;
  rows_ = to_count<std::size_t>(std::ceil(height / cell_)) + 1;

  WindingIndex inside(rings, FillRule::EvenOdd);
  for (std::size_t row = 0; row < rows_; ++row) {
    for (std::size_t column = 0; column < columns_; ++column) {
      Point center = center_of(column, row);
      // The centre and four points 3 away from it must all be inside, so a bare rim along the
      // outline is not counted.
      bool is_deep = inside.contains(center) && inside.contains(center + Point{depth, 0}) &&
                     inside.contains(center - Point{depth, 0}) && inside.contains(center + Point{0, depth}) &&
                     inside.contains(center - Point{0, depth});
      if (is_deep) inner_.push_back(static_cast<std::uint32_t>(row * columns_ + column));
    }
  }
}

Point InteriorGrid::center_of(std::size_t column, std::size_t row) const {
  return origin_ +
         Point{(static_cast<double>(column) + 0.5) * cell_, (static_cast<double>(row) + 0.5) * cell_};
}

void InteriorGrid::mark_near(Point point, Marks& marks) const {
  double radius = reach_of_thread / cell_;
  Point at = (point - origin_) / cell_;
  auto reach = to_count<std::int64_t>(std::ceil(radius));
  // Signed, because a point can lie before the grid's origin and give negative cells until the
  // loop limits cut them off.
  auto column = to_count<std::int64_t>(std::floor(at.x)), row = to_count<std::int64_t>(std::floor(at.y));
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
  // Relies on getting at least one piece even for a line of no length, as the loop divides by this
  // number.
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
  // Rungs 4 apart, each reaching 2 to either side, just touch, so a wider gap between them shows
  // up as bare cells.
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
    Polyline stitches = sew_with_default_satin(column);
    for (std::size_t i = 1; i < stitches.size(); ++i) mark_line(stitches[i - 1], stitches[i], marks);
  }
  return count_unmarked(marks);
}

}  // namespace purnel
