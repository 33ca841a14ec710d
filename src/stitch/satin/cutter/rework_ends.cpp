/*
 * Refines each column, then tries other forms of its ends if rungs still lie along the outline.
 * Each try starts from a trimmed but unrefined column, is refined itself and must beat the best so
 * far, so the order of the tries matters. Closed columns have no ends and are only trimmed and
 * refined.
 */
#include "stitch/satin/cutter/rework_ends.h"

#include <cmath>
#include <optional>

#include "geom/arc_length.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/refining/corner_ends.h"
#include "stitch/satin/refining/folded_ends.h"
#include "stitch/satin/refining/refine_columns.h"

namespace purnel {

namespace {

/// Outwards, over the last `reach` of the rail.
Point rail_end_direction(const Polyline& rail, bool at_last_end, double reach) {
  Polyline inwards = at_last_end ? reversed_polyline(rail) : rail;
  return unit(inwards.front() - polyline_point_at(inwards, reach));
}

/// The rail that stops short is carried on along the end rung. None unless that rung lies inside the shape
/// and leans by more than 35°.
std::optional<Column> with_pointed_end(const ShapeProbe& shape, Column column, bool at_last_end) {
  constexpr double sine_35 = 0.573576436351046;
  Rung end = at_last_end ? Rung{column.rail_a.back(), column.rail_b.back()}
                         : Rung{column.rail_a.front(), column.rail_b.front()};
  double width = distance(end.a, end.b);
  if (width < 1 || !inside_with_margin(shape, end)) return std::nullopt;
  Point outwards = rail_end_direction(column.rail_a, at_last_end, width) +
                   rail_end_direction(column.rail_b, at_last_end, width);
  if (length(outwards) < 1e-6) return std::nullopt;
  // The sine of the lean, positive where rail b reaches farther out. With a width of 20 and b 14
  // ahead of a it is 0.7, so rail a is drawn on to the end of b.
  double lean = dot(unit(outwards), end.b - end.a) / width;
  if (std::abs(lean) <= sine_35) return std::nullopt;

  bool a_stops_short = lean > 0;
  Polyline& rail = a_stops_short ? column.rail_a : column.rail_b;
  rail.insert(at_last_end ? rail.end() : rail.begin(), a_stops_short ? end.b : end.a);
  if (!at_last_end) {
    // A point put before the start lengthens that rail by the rung's width, so its places in the
    // syncs move up by as much.
    for (SyncPair& pair : column.syncs) (a_stops_short ? pair.along_a : pair.along_b) += width;
  }
  return column;
}

Column reworked(const ShapeProbe& shape, const Column& cut) {
  Column base = trim_folded_ends(cut);
  Column best = refine_columns(base, shape, true);
  if (base.closed || base.rail_a.size() < 2 || base.rail_b.size() < 2) return best;

  std::size_t along_edges = count_rungs_along_edges(shape, best);
  auto take_if_better = [&](const Column& unrefined) {
    if (along_edges == 0) return false;
    Column other = refine_columns(unrefined, shape, false);
    std::size_t other_along_edges = count_rungs_along_edges(shape, other);
    // Fewer rungs along the outline must not be bought with more rungs outside the shape.
    if (other_along_edges >= along_edges ||
        count_rungs_outside(shape, other) > count_rungs_outside(shape, best))
      return false;
    best = std::move(other);
    along_edges = other_along_edges;
    return true;
  };

  take_if_better(base);
  take_if_better(ends_in_corners(base));
  for (bool at_last_end : {true, false}) {
    std::optional<Column> pointed = with_pointed_end(shape, base, at_last_end);
    // An accepted point becomes part of the base, so the other end is tried on top of it and both
    // can end up pointed.
    if (pointed && take_if_better(*pointed)) base = *std::move(pointed);
  }
  return best;
}

}  // namespace

std::vector<Column> rework_column_ends(const ShapeProbe& shape, std::span<const Column> columns) {
  std::vector<Column> result;
  for (const Column& column : columns) result.push_back(reworked(shape, column));
  return result;
}

}  // namespace purnel
