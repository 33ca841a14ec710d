#include "stitch/satin/skeleton/branches/boundary_search.h"

#include <algorithm>

#include "base/numbers.h"
#include "geom/angles.h"

namespace purnel {

namespace {

bool is_in_wedge(Point way, Point from, Point to) {
  constexpr double slack = 1e-9;
  if (cross(from, to) >= 0) return cross(from, way) >= -slack && cross(way, to) >= -slack;
  return !(cross(to, way) > slack && cross(way, from) > slack);
}

}  // namespace

bool chord_inside(const Boundary& boundary, Point a, Point b) {
  constexpr double shortest = 0.5, on_the_edge = 0.001, at_an_end = 0.01;
  double size = distance(a, b);
  if (size < shortest) return false;
  std::optional<BoundaryPoint> hit = boundary.cast_ray(a, unit(b - a), size - on_the_edge);
  if (hit && distance(hit->point, a) > at_an_end && distance(hit->point, b) > at_an_end) return false;
  return std::ranges::all_of(std::initializer_list{0.25, 0.5, 0.75}, [&](double share) {
    Point point = a + share * (b - a);
    return boundary.probe().contains(point) && distance_to_boundary(point, boundary) > on_the_edge;
  });
}

std::optional<BoundaryPoint> sharpest_concave_corner(const Boundary& boundary, Point centre, double radius,
                                                     bool outer_only) {
  constexpr double least_sharpness = 0.6;
  std::optional<BoundaryPoint> sharpest;
  double most = 0;
  boundary.near_point(centre, radius, [&](const RingEdge& edge) {
    if ((outer_only && edge.ring != 0) || distance(edge.from, centre) > radius) return;
    const Ring& ring = boundary.rings()[edge.ring];
    Point before = ring[(edge.index + ring.size() - 1) % ring.size()];
    double sharpness = -turn_angle(unit(edge.from - before), unit(edge.to - edge.from));
    if (sharpness < least_sharpness || sharpness <= most) return;
    most = sharpness;
    sharpest = edge.at(0);
  });
  return sharpest;
}

std::optional<BoundaryPoint> nearest_in_wedge(const Boundary& boundary, Point origin, Point from, Point to,
                                              double reach) {
  std::optional<BoundaryPoint> nearest;
  auto consider = [&](const BoundaryPoint& candidate) {
    double away = distance(origin, candidate.point);
    if (away <= 1e-9 || !(away < reach) || !is_in_wedge(candidate.point - origin, from, to)) return;
    reach = away;
    nearest = candidate;
  };
  // What the wedge holds of an edge is nearest at the foot of the perpendicular, or at one of its ends.
  boundary.near_point(origin, reach, [&](const RingEdge& edge) {
    for (double t : {nearest_fraction(origin, edge.from, edge.to), 0.0, 1.0}) consider(edge.at(t));
    for (Point side : {from, to}) {
      std::optional<RayCrossing> crossing = ray_crossing(origin, side, edge.from, edge.to);
      if (crossing && crossing->along_ray > 0 && crossing->on_edge >= 0 && crossing->on_edge <= 1)
        consider(edge.at(crossing->on_edge));
    }
  });
  return nearest;
}

Point walk_boundary(const Shape& rings, const BoundaryPoint& start, double way, bool forward) {
  const Ring& ring = rings.at(start.ring);
  std::size_t count = ring.size();
  Point here = start.point;
  for (std::size_t step = 0; step <= count; ++step) {
    Point next = ring[(forward ? start.edge + 1 + step : start.edge + count - step) % count];
    double size = distance(here, next);
    if (size >= way && size > 0) return here + way / size * (next - here);
    way -= size;
    here = next;
  }
  return here;
}

Point outline_direction(const Shape& rings, const BoundaryPoint& start, Point direction, double near,
                        double far) {
  Point ahead = walk_boundary(rings, start, far, true), behind = walk_boundary(rings, start, far, false);
  bool forward = total_less(dot(direction, behind - start.point), dot(direction, ahead - start.point));
  return unit((forward ? ahead : behind) - walk_boundary(rings, start, near, forward));
}

}  // namespace purnel
