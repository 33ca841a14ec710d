/*
 * Triangulates the rings, has the links between triangles reduced to plain paths and cycles, and
 * builds a column along each branch that yields one. The set is accepted or refused as a whole: it
 * must hold a column, none may be too wide, and together they must cover the shape. The mesh, its
 * marks and the record of former junctions travel together in a `ReducedAxis`.
 */
#include "stitch/satin/skeleton/chordal_axis/chordal_axis_columns.h"

#include <algorithm>
#include <utility>

#include "geom/box.h"
#include "geom/ring.h"
#include "geom/winding.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/skeleton/chordal_axis/branch_column.h"
#include "stitch/satin/skeleton/chordal_axis/reduce_axis.h"

namespace purnel {

namespace {

std::optional<ReducedAxis> reduced_axis(const Shape& rings, bool strict) {
  ReducedAxis axis;
  axis.mesh = triangulate_rings(rings);
  // Has to come before `reduce_axis`, which unlinks triangles in this same mesh: afterwards a
  // former junction shows fewer than three links.
  for (const Triangle& triangle : axis.mesh.triangles) axis.was_junction.push_back(triangle.links() == 3);
  std::optional<std::vector<TriangleMarks>> marks = reduce_axis(axis.mesh, strict);
  if (!marks) return std::nullopt;
  axis.marks = *std::move(marks);
  return axis;
}

std::vector<Column> columns_of(const ReducedAxis& axis) {
  std::vector<Column> columns;
  std::vector<bool> visited(axis.marks.size());
  // Paths are walked from an end. The sleeves that are left then lie on cycles.
  for (std::size_t links : {1, 2}) {
    for (std::size_t first = 0; first < visited.size(); ++first) {
      const Triangle& triangle = axis.mesh.triangles[first];
      if (visited[first] || axis.marks[first].removed || triangle.links() != links) continue;
      AxisBranch branch = collect_branch(axis.mesh, {first, triangle.first_slot().value()});
      // This takes in the far end too, so the same path isn't walked again from there.
      for (std::size_t passed : branch.triangles) visited[passed] = true;
      std::optional<Column> column;
      if (links == 1)
        column = column_along_branch(axis, branch);
      else if (branch.triangles.back() == first)
        column = column_round_cycle(axis.mesh, branch);
      // A branch that gives no column is passed over here; the bare patch it leaves counts in
      // `covers_shape`.
      if (column) columns.push_back(*std::move(column));
    }
  }
  return columns;
}

bool covers_shape(const std::vector<Column>& columns, const Shape& rings) {
  constexpr double step = 1.5, least_share = 0.985;
  constexpr double most_cells = 20'000'000;  // 670 mm square
  Box box = box_around(rings);
  // Bounds the sampling: 20,000,000 cells of 1.5 by 1.5 make 45,000,000 square units. Written as a
  // negation, it also refuses an area that is NaN.
  if (!(box_area(box) <= most_cells * step * step)) return false;

  WindingIndex shape(rings, FillRule::EvenOdd);
  std::vector<WindingIndex> outlines;
  for (const Column& column : columns) outlines.emplace_back(column_outline(column), FillRule::EvenOdd);
  double inside = 0, covered = 0;
  for (Point at = {0, box.min.y + step / 2}; at.y < box.max.y; at.y += step) {
    for (at.x = box.min.x + step / 2; at.x < box.max.x; at.x += step) {
      if (!shape.contains(at)) continue;
      ++inside;
      // A sample under several columns counts once, so overlaps don't make up for bare ground. Of
      // 1000 samples inside, 15 may be bare.
      covered += std::ranges::any_of(outlines, [at](const WindingIndex& one) { return one.contains(at); });
    }
  }
  // A shape so small that no sample falls inside passes, and 0 / 0 is avoided.
  return inside == 0 || covered / inside >= least_share;
}

}  // namespace

std::optional<std::vector<Column>> chordal_axis_columns(const Shape& rings, bool strict) {
  if (!std::ranges::all_of(rings, is_sewable)) return std::nullopt;
  // Columns of up to 8 mm can't cover a shape this wide. To see that first spares making the triangles.
  if (band_width(rings) > 1.25 * widest_column) return std::nullopt;
  std::optional<ReducedAxis> axis = reduced_axis(rings, strict);
  if (!axis) return std::nullopt;
  std::vector<Column> columns = columns_of(*axis);
  auto is_too_wide = [](const Column& column) { return column_width(column).widest > widest_column; };
  // The empty list needs its own test, since `covers_shape` would accept it where no sample falls
  // inside. The sampling comes last because it is the most work.
  if (columns.empty() || std::ranges::any_of(columns, is_too_wide) || !covers_shape(columns, rings))
    return std::nullopt;
  return columns;
}

}  // namespace purnel
