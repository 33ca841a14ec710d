/*
 * Operations on a column as a whole: turning it round, outlining it and testing whether its points
 * can be sewn.
 */
#include "stitch/satin/column/column.h"

#include <algorithm>

#include "geom/box.h"
#include "geom/polyline.h"

namespace purnel {

Column reverse_column(const Column& column) {
  double length_a = polyline_length(column.rail_a), length_b = polyline_length(column.rail_b);
  Column reversed;
  reversed.rail_a.assign(column.rail_a.rbegin(), column.rail_a.rend());
  reversed.rail_b.assign(column.rail_b.rbegin(), column.rail_b.rend());
  reversed.closed = column.closed;
  reversed.syncs.reserve(column.syncs.size());
  // Lengths are now measured from the other end: on a rail 10 long, 3 becomes 7. Walking the pairs
  // backwards keeps them rising.
  for (auto sync = column.syncs.rbegin(); sync != column.syncs.rend(); ++sync)
    reversed.syncs.push_back({length_a - sync->along_a, length_b - sync->along_b});
  return reversed;
}

Shape column_outline(const Column& column) {
  if (column.closed) return {column.rail_a, column.rail_b};
  Ring ring = column.rail_a;
  // Out along rail a and back along rail b, so the ring doesn't cross itself at the ends.
  ring.insert(ring.end(), column.rail_b.rbegin(), column.rail_b.rend());
  return {ring};
}

bool is_sewable(std::span<const Point> points) {
  Box box = box_around(points);
  // Finiteness needs its own test, because a NaN extent would pass both negated comparisons.
  return std::all_of(points.begin(), points.end(), is_finite) && !(box.max.x - box.min.x > farthest_place) &&
         !(box.max.y - box.min.y > farthest_place);
}

}  // namespace purnel
