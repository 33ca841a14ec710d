#pragma once

#include "design/travel/route_grid.h"

namespace purnel {

/// Whether a point lies in a shape or at most `reach` away from one of its edges.
bool is_near_shape(const ShapeView& shape, Point point, double reach);

}  // namespace purnel
