#include "stitch/satin/cutter/merge_columns.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geom/angles.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/judging/interior_grid.h"
#include "stitch/satin/judging/rung_counts.h"
#include "stitch/satin/refining/refine_columns.h"
#include "stitch/satin/skeleton/chordal_axis/chordal_axis_columns.h"

namespace purnel {

namespace {

std::optional<Column> column_along_axis(const Shape& rings, const ShapeProbe& shape) {
  std::optional<std::vector<Column>> axis = chordal_axis_columns(rings, true);
  if (!axis || axis->size() != 1 || axis->front().closed) return std::nullopt;
  return resynced_in_place(std::move(axis->front()), shape);
}

/// Whether the centre line turns by nearly a right angle in all, but nowhere by much more within one width.
bool bends_smoothly(const Column& column, double width) {
  constexpr double least_bend = 1.5, sharp_bend = 1.75;
  std::vector<Rung> rungs = sample_rungs(column, std::fmax(0.5 * width, 2));
  std::vector<Point> directions;
  for (std::size_t i = 1; i + 2 < rungs.size(); ++i)
    directions.push_back(unit(middle(rungs[i + 1]) - middle(rungs[i])));

  double turned = 0;
  for (std::size_t i = 1; i < directions.size(); ++i) {
    turned += std::abs(turn_angle(directions[i - 1], directions[i]));
    if (i >= 2 && std::abs(turn_angle(directions[i - 2], directions[i])) > sharp_bend) return false;
  }
  return turned >= least_bend;
}

/// Whether the rail, away from its ends, turns sharply towards the other one, as the outer rail of an L does.
bool has_outer_corner(const Polyline& rail, const Polyline& other, double width) {
  constexpr double sharp_turn = 0.6;
  RailTable table = rail_table(rail);
  double step = std::fmax(0.25 * width, 1), off_end = std::fmax(1.6 * width, step);
  for (double along = off_end; along < table.total() - off_end; along += step) {
    Point here = point_at_length(table, along);
    Point in = unit(here - point_at_length(table, along - step));
    double turn = turn_angle(in, unit(point_at_length(table, along + step) - here));
    if (!(std::abs(turn) >= sharp_turn)) continue;
    Point across = std::ranges::min(other, {}, [here](Point point) { return distance(point, here); });
    if (turn * cross(in, across - here) > 0) return true;
  }
  return false;
}

bool is_no_worse(const Shape& rings, const ShapeProbe& shape, std::span<const Column> merged,
                 std::span<const Column> cut) {
  if (count_rungs_outside(shape, merged) > count_rungs_outside(shape, cut)) return false;
  if (count_narrow_ends(merged) > std::max<std::size_t>(count_narrow_ends(cut), 2)) return false;

  std::size_t crowded = count_crowded_stitches(merged), crowded_cut = count_crowded_stitches(cut);
  std::size_t slanted = count_slanted_column_rungs(rings, merged);
  std::size_t slanted_cut = count_slanted_column_rungs(rings, cut);
  if (crowded > crowded_cut || slanted > slanted_cut) return false;

  bool has_advantage = crowded < crowded_cut || slanted < slanted_cut ||
                       count_crossing_rungs(rings, FillRule::EvenOdd, cut) > 0;
  double degrees_forgiven = has_advantage ? 3 : 0;
  if (!(mean_rung_slant(merged) <= mean_rung_slant(cut) + degrees_forgiven)) return false;

  InteriorGrid grid(rings);
  return grid.count_uncovered_cells_sewn(merged) <= grid.count_uncovered_cells_sewn(cut) &&
         grid.count_uncovered_cells_stitched(merged) <= grid.count_uncovered_cells_stitched(cut);
}

}  // namespace

std::optional<Column> merge_into_one_column(const Shape& rings, std::span<const Column> cut) {
  if (rings.size() != 1 || cut.size() < 2) return std::nullopt;
  ShapeProbe shape(rings);
  std::optional<Column> merged = column_along_axis(rings, shape);
  if (!merged) return std::nullopt;

  double width = median_width(sample_rungs(*merged, 3));
  if (!bends_smoothly(*merged, width) || has_outer_corner(merged->rail_a, merged->rail_b, width) ||
      has_outer_corner(merged->rail_b, merged->rail_a, width) || rungs_cross(*merged) ||
      !is_no_worse(rings, shape, {&*merged, 1}, cut))
    return std::nullopt;
  return merged;
}

}  // namespace purnel
