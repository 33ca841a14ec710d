#pragma once

#include "design/travel/routes/route_grid.h"

namespace purnel {

/// Whether every way inside the grid's area between two of its cells is longer than `most_length`.
///
/// Goes by blocks of cells, so it takes a small part of the time of a search that has to find this out, and
/// says no when in doubt.
bool is_surely_too_far(const RouteGrid& grid, RouteGrid::Cell start, RouteGrid::Cell goal,
                       double most_length);

}  // namespace purnel
