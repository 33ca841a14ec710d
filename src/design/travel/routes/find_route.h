#pragma once

#include <optional>

#include "design/travel/routes/route_grid.h"
#include "geom/point.h"

namespace purnel {

/// Whether two points lie so far apart that no grid need be asked for a way.
inline bool is_beyond_routing(Point from, Point to, double most_length) {
  return !(distance(from, to) <= 1.000000001 * most_length);
}

/// A way from `from` to `to` that stays inside the grid's area: the points after `from` up to and
/// including `to`, at most 3 mm apart. It keeps away from the edge where it can, cuts corners, and is
/// never longer than `most_length`. With a `slack` above 0 it may hop once over a gap of that width
/// between two parts of the area.
std::optional<Polyline> find_route(const RouteGrid& grid, Point from, Point to, double most_length,
                                   double slack);

}  // namespace purnel
