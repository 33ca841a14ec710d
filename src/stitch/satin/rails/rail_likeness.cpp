#include "stitch/satin/rails/rail_likeness.h"

#include "geom/polyline.h"
#include "geom/segment_index.h"
#include "geom/winding.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// Rails that are to meet in a tip are often drawn a little past it.
constexpr double longest_overshoot = 10;

/// A rung across the very end lies on the column's outline, give or take the rounding of the file.
constexpr double on_outline = 0.5;

Point half_way(const Polyline& line) {
  RailTable table = rail_table(line);
  return point_at_length(table, table.total() / 2);
}

SegmentIndex index_of(const Polyline& points, bool closed = false) {
  SegmentIndex index;
  if (closed) {
    index.add_ring(points);
  } else {
    index.add_line(points);
  }
  return index;
}

/// Whether the two cross in a place that `counts`.
template <class Counts>
bool cross_where(const SegmentIndex& a, const SegmentIndex& b, const Counts& counts) {
  bool found = false;
  a.near_segments(b, [&](std::size_t i, std::size_t j) {
    std::optional<LineCrossing> crossing = crossing_of(a[i], b[j]);
    found = crossing && crossing->is_on_both() && counts(a[i].from + crossing->on_a * (a[i].to - a[i].from));
    return !found;
  });
  return found;
}

bool is_far_from_ends(const Column& column, Point place) {
  auto is_far = [place](Point end) { return distance(place, end) > longest_overshoot; };
  return column.closed || (is_far(column.rail_a.front()) && is_far(column.rail_a.back()) &&
                           is_far(column.rail_b.front()) && is_far(column.rail_b.back()));
}

/// Where one line goes on from the other, or turns off from its end, the middle of each lies beyond an end of
/// the other.
bool lie_side_by_side(const Column& column, double furthest_apart) {
  const Polyline &a = column.rail_a, &b = column.rail_b;
  Point middle_a = half_way(a), middle_b = half_way(b);
  if (!(distance(middle_a, middle_b) <= furthest_apart)) return false;
  if (column.closed) return winding_number(a, b.front()) != 0 || winding_number(b, a.front()) != 0;
  auto is_beside = [](const Polyline& line, Point place) {
    double along = nearest_place(line, place).along;
    return along > on_outline && along < polyline_length(line) - on_outline;
  };
  return is_beside(a, middle_b) && is_beside(b, middle_a);
}

bool closes_an_end(const Column& column, Point place) {
  auto is_on = [place](Point a, Point b) {
    return distance(place, a + nearest_fraction(place, a, b) * (b - a)) <= on_outline;
  };
  return is_on(column.rail_a.front(), column.rail_b.front()) ||
         is_on(column.rail_a.back(), column.rail_b.back());
}

}  // namespace

bool looks_like_column(const Column& column, std::span<const LinePath> paths, RailPair rails,
                       double furthest_apart) {
  if (!lie_side_by_side(column, furthest_apart)) return false;
  SegmentIndex rail_a = index_of(column.rail_a), rail_b = index_of(column.rail_b);
  WindingIndex between(column_outline(column), FillRule::EvenOdd);
  auto anywhere = [](Point) { return true; };
  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (i == rails.first || i == rails.second || paths[i].points.empty()) continue;
    SegmentIndex line = index_of(paths[i].points, paths[i].closed);
    if (cross_where(line, rail_a, anywhere) || cross_where(line, rail_b, anywhere)) continue;
    Point middle = half_way(paths[i].points);
    if (!between.contains(middle) && !closes_an_end(column, middle)) return false;
  }
  return !cross_where(rail_a, rail_b, [&](Point place) { return is_far_from_ends(column, place); });
}

}  // namespace purnel
