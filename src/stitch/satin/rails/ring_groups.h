#pragma once

#include <vector>

#include "geom/point.h"
#include "geom/polygons/nesting.h"

namespace purnel {

/// Sorts loose rings into shapes of one outline and its holes. An island in a hole starts a shape of its
/// own; rings of fewer than 3 points are dropped.
std::vector<Shape> group_rings_into_shapes(const Shape& rings);

/// The same where the caller knows better which rings lie in which.
std::vector<Shape> group_rings_into_shapes(const Shape& rings, const RingNesting& around);

}  // namespace purnel
