/*
 * Looks at each end of an open column for a rail that first runs along the shape's cap and then
 * turns into the side. The rail is cut at that corner and its old start goes to the other rail, so
 * that the cap becomes the end rung. `cap_corner` decides whether a rail qualifies, `mend_start`
 * does the cutting, and `first_sync` finds the pair that holds the following rungs square. Only
 * the start is ever worked on; the column is reversed to get at its end. Places are arc lengths
 * from the start, so old pairs must be moved to match the changed rails.
 */
#include "stitch/satin/refining/resync.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "geom/angles.h"
#include "geom/polyline.h"
#include "geom/segment.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// Where a rail's cap ends and its side begins.
struct CapCorner {
  std::size_t index = 0;
  double cap_length = 0;
  double width = 0;  // of the column there
};

/// The first vertex where the rail turns sharply; none once it has turned too far bit by bit.
std::optional<std::size_t> first_corner(const RailTable& rail) {
  std::size_t count = rail.points.size(), i = 1;
  while (i < count && !(rail.lengths[i] > 1e-6)) ++i;
  // All points coincide, so there is no direction to start from.
  if (i == count) return std::nullopt;
  Point direction = unit(rail.points[i] - rail.points[0]);
  double turned = 0;
  for (; i + 1 < count; ++i) {
    // Looks 2 units along the rail and not just to the next vertex, so that a corner made up of
    // several tiny segments still shows as one turn.
    Point ahead = unit(point_at_length(rail, rail.lengths[i] + 2) - rail.points[i]);
    if (angle_between(direction, ahead) >= 0.5) return i;
    // A segment without length has no direction; the last good one stays in use.
    if (!(rail.lengths[i + 1] - rail.lengths[i] > 1e-6)) continue;
    Point next = unit(rail.points[i + 1] - rail.points[i]);
    turned += angle_between(direction, next);
    // Tells a round end from a cornered one. Long segments that turn by 0.2 each add up to 0.8 at
    // the fourth vertex, and the search ends there without a corner.
    if (turned > 0.7) return std::nullopt;
    direction = next;
  }
  return std::nullopt;
}

// A chord over half the column's width, so that small wiggles at `s` hardly sway the direction.
Point rail_direction(const RailTable& rail, double s, double width) {
  return unit(point_at_length(rail, s + width * 0.5) - point_at_length(rail, s));
}

/// How far the rail's start bulges from its chord to the corner's side.
double chord_bulge(Point chord, const RailTable& rail, double reach, double side) {
  double bulge = 0;
  for (int k = 1; k <= 7; ++k) {
    Point place = point_at_length(rail, reach * k / 8);
    bulge = std::fmax(bulge, side * cross(chord, place - rail.points[0]));
  }
  return bulge;
}

// The other rail has to leave the start nearly straight for as long as the cap is. Only bulges
// towards the corner count; at a width of 20 they may reach 2.4.
bool other_rail_is_straight(const RailTable& other, Point corner, double cap_length, double width) {
  Point start = other.points[0];
  Point chord = point_at_length(other, std::fmin(cap_length, other.total())) - start;
  if (!(length(chord) > 1e-6)) return true;
  double side = cross(chord, corner - start) < 0 ? -1 : 1;
  return chord_bulge(unit(chord), other, cap_length, side) <= 0.12 * width;
}

/// The corner at which `rail` leaves the cap, when its start is one.
std::optional<CapCorner> cap_corner(const RailTable& rail, double end_width, const RailTable& other) {
  std::optional<std::size_t> index = first_corner(rail);
  if (!index) return std::nullopt;
  Point start = rail.points[0], corner = rail.points[*index];
  double cap = distance(start, corner), width = nearest_place(other.points, corner).distance;
  // With a width of 40 the cap must be 24 to 68 long, and for a cap of 30 the present end may be
  // at most 15 wide. A wider end is a proper end rung already.
  if (width < 1 || cap < 0.6 * width || end_width > 0.5 * std::fmin(cap, width) ||
      cap > std::fmin(1.7 * width, 80))
    return std::nullopt;
  if (!other_rail_is_straight(other, corner, cap, width)) return std::nullopt;

  double at_corner = rail.lengths[*index];
  Point along_rail = rail_direction(rail, at_corner, width), along_other = rail_direction(other, 0, width);
  Point after = unit(point_at_length(rail, at_corner + std::fmax(0.15 * width, 1.5)) - corner);
  Point along_cap = unit(corner - start);
  // The rail must turn at least 0.5 radians away from the cap's chord, both sides must head
  // roughly the same way, and the cap must stand at least some 35 degrees off their mean
  // direction.
  bool turns = !(dot(after, along_cap) > std::cos(0.5));
  bool sides_run_together = !(dot(along_rail, along_other) < 0.3);
  bool stands_across = std::abs(dot(along_cap, unit(along_rail + along_other))) <= 0.82;
  if (!turns || !sides_run_together || !stands_across) return std::nullopt;
  // The cap's length is the straight distance. The arc length to cut off is read from the rail's
  // table by `index`.
  return CapCorner{*index, cap, width};
}

/// The arc length of the rail's point nearest to `place`, among the segments between two arc lengths.
std::optional<double> nearest_between(const RailTable& rail, Point place, double from, double to) {
  std::optional<double> result;
  double nearest = std::numeric_limits<double>::infinity();
  // Starts at the second entry, since entry i ends the segment from i - 1 to i. Segments are
  // searched whole, so the result can lie a little outside the two limits.
  auto first = std::lower_bound(rail.lengths.begin() + 1, rail.lengths.end(), from);
  for (auto i = static_cast<std::size_t>(first - rail.lengths.begin()); i < rail.points.size(); ++i) {
    if (rail.lengths[i - 1] > to) break;
    Point start = rail.points[i - 1], along = rail.points[i] - start;
    double t = nearest_fraction(place, start, rail.points[i]);
    double apart = distance(place, start + t * along);
    if (!(apart < nearest)) continue;
    nearest = apart;
    result = rail.lengths[i - 1] + t * length(along);
  }
  return result;
}

/// The first pair, coming from the new end, that can hold the rungs square to the column.
std::optional<SyncPair> first_sync(const Column& column, const CapCorner& corner) {
  RailTable a = rail_table(column.rail_a), b = rail_table(column.rail_b);
  double size = std::fmax(corner.cap_length, corner.width);
  double window = 2 * (corner.width + size);
  std::size_t steps = step_count(a.total() * 0.5, 1);
  for (std::size_t k = 1; k < steps; ++k) {
    double on_a = static_cast<double>(k) * a.total() / static_cast<double>(steps);
    // The window keeps the search near the same arc length, so that a rail that bends back on
    // itself isn't caught at a far later place.
    std::optional<double> on_b = nearest_between(b, point_at_length(a, on_a), on_a - window, on_a + window);
    // For a cap of 30 and a width of 40 the mean of both places must be at least 60: 55 and 66
    // will do. Nearer the end the rungs need that room to swing from the cap to square.
    if (on_b && on_a > 1 && *on_b > 1 && *on_b < b.total() - 1 && (on_a + *on_b) * 0.5 >= 1.5 * size)
      return SyncPair{on_a, *on_b};
  }
  return std::nullopt;
}

/// Gives the cap at the column's start, if there is one, from the rail that carries it to the other one.
bool mend_start(Column& column, const ShapeProbe& shape) {
  std::optional<ColumnParam> param = column_param(column);
  if (!param) return false;
  Rung end{column.rail_a.front(), column.rail_b.front()};
  double end_width = distance(end.a, end.b);
  // An end with some width is only mended where its middle lies on the outline or close to it.
  if (!(end_width < 1) && !(shape.distance_to_edge(middle(end)) <= 0.3)) return false;

  std::optional<CapCorner> on_a = cap_corner(param->table_a, end_width, param->table_b);
  std::optional<CapCorner> on_b = cap_corner(param->table_b, end_width, param->table_a);
  if (on_a && on_b) {
    // When both rails seem to carry a cap, one must be clearly longer: 30 beats 18, but 30 against
    // 25 decides nothing and the end stays as it is.
    if (on_a->cap_length > 1.5 * on_b->cap_length)
      on_b.reset();
    else if (on_b->cap_length > 1.5 * on_a->cap_length)
      on_a.reset();
    else
      return false;
  }
  if (!on_a && !on_b) return false;
  const CapCorner& corner = on_a ? *on_a : *on_b;
  double cut = (on_a ? param->table_a : param->table_b).lengths[corner.index];

  Polyline& rail = on_a ? column.rail_a : column.rail_b;
  Polyline& other = on_a ? column.rail_b : column.rail_a;
  // Must come before the erasing, which loses the rail's old start. If the end was a point, the
  // other rail starts there already.
  if (end_width > 1e-6) other.insert(other.begin(), rail.front());
  rail.erase(rail.begin(), rail.begin() + static_cast<std::ptrdiff_t>(corner.index));

  std::vector<SyncPair> syncs;
  if (std::optional<SyncPair> first = first_sync(column, corner)) {
    syncs.push_back(*first);
    for (SyncPair old : column.syncs) {
      // The cut rail lost `cut` and the other one gained `end_width`. With 30 and 4, a cut on rail
      // a turns the pair 100, 90 into 70, 94.
      SyncPair moved = on_a ? SyncPair{old.along_a - cut, old.along_b + end_width}
                            : SyncPair{old.along_a + end_width, old.along_b - cut};
      // Old pairs must lie beyond the new one on both rails, or the list would no longer rise.
      // When no first pair is found, the old ones are all dropped.
      if (moved.along_a > first->along_a + 0.5 && moved.along_b > first->along_b + 0.5)
        syncs.push_back(moved);
    }
  }
  column.syncs = std::move(syncs);
  return true;
}

}  // namespace

std::optional<Column> resync_column(const Column& column, const ShapeProbe& shape) {
  if (column.closed) return std::nullopt;
  Column mended = column;
  bool start_changed = mend_start(mended, shape);
  // Reversed even if the start didn't change, since the end is looked at in any case. The reversal
  // on return restores the direction.
  mended = reverse_column(mended);
  bool end_changed = mend_start(mended, shape);
  if (!start_changed && !end_changed) return std::nullopt;
  return reverse_column(mended);
}

}  // namespace purnel
