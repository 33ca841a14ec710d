#pragma once

#include "design/travel/routes/route_grid.h"
#include "geom/point.h"

namespace purnel {

/// A route leaves out the corners that lie at most so many cells from its ends.
inline constexpr double cells_at_route_ends = 2;

/// One end of a route, and the inside cell that stands for it in the search.
struct RouteEnd {
  Point point;
  RouteGrid::Cell cell;
};

/// Whether every route between the two would be longer than allowed. False tells nothing.
///
/// A search finds that out only when it has been everywhere, and in most places several times. This spreads
/// out once from the start, and the grid remembers how far it came: who is refused one goal soon asks for
/// another.
bool is_surely_too_far(const RouteGrid& grid, RouteEnd start, RouteEnd goal, double most_length);

}  // namespace purnel
