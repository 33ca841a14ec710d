#include "stitch/satin/refining/corner_ends.h"

#include <cmath>
#include <cstddef>
#include <limits>

#include "geom/angles.h"
#include "geom/ring.h"
#include "stitch/satin/judging/column_measures.h"

namespace purnel {

namespace {

/// Whether the line turns sharply from `before` over `corner` to `after`, to the side that `sign` tells.
bool is_corner(Point before, Point corner, Point after, double sign) {
  constexpr double sharp = 0.7;
  return sign * turn_angle(corner - before, after - corner) > sharp;
}

struct CornerAhead {
  std::size_t index = 0;
  double along = std::numeric_limits<double>::infinity();
};

CornerAhead first_corner(const Polyline& rail, double sign, double reach) {
  double along = 0;
  for (std::size_t i = 1; i + 1 < rail.size(); ++i) {
    along += distance(rail[i - 1], rail[i]);
    if (along > reach) break;
    if (is_corner(rail[i - 1], rail[i], rail[i + 1], sign)) return {i, along};
  }
  return {};
}

/// Hands the first `count` segments of one rail over to the other, which starts in the same point.
void hand_over(Polyline& from, Polyline& to, std::size_t count) {
  auto end = from.begin() + static_cast<std::ptrdiff_t>(count);
  to.insert(to.begin(), std::make_reverse_iterator(end + 1), std::make_reverse_iterator(from.begin() + 1));
  from.erase(from.begin(), end);
}

void start_in_corner(Column& column, double reach) {
  Polyline &a = column.rail_a, &b = column.rail_b;
  if (a.size() < 2 || b.size() < 2 || a.front() != b.front()) return;
  // Rail a runs round the outline as rail b runs back: outer corners turn to one side on a, the other on b.
  double sign = signed_area(column_outline(column).front()) < 0 ? -1 : 1;
  if (is_corner(b[1], a[0], a[1], sign)) return;
  CornerAhead on_a = first_corner(a, sign, reach), on_b = first_corner(b, -sign, reach);
  // From the middle of an end both corners are about as near. Taking the same rail's at both ends of the
  // column keeps a square from being sewn from corner to corner.
  if (on_a.index != 0 && on_a.along <= 3 * on_b.along)
    hand_over(a, b, on_a.index);
  else if (on_b.index != 0)
    hand_over(b, a, on_b.index);
}

}  // namespace

Column ends_in_corners(const Column& column) {
  if (column.closed) return column;
  // A corner that is farther away than the column is wide belongs to its other end, or to a bend.
  double reach = column_width(column).widest;
  Column moved = column;
  start_in_corner(moved, reach);
  moved = reverse_column(moved);
  start_in_corner(moved, reach);
  return reverse_column(moved);
}

}  // namespace purnel
