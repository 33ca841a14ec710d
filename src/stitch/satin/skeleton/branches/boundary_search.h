#pragma once

#include <optional>

#include "stitch/satin/skeleton/grid/boundary.h"

// Where on the outline could a cut begin or end?

namespace purnel {

/// Whether the straight way between two points of the outline, 0.05 mm apart at least, runs inside the shape
/// and not along its edge.
bool chord_inside(const Boundary& boundary, Point a, Point b);

/// The vertex within `radius` at which the outline turns most sharply away from the shape, by 0.6 rad at
/// least. The first of equally sharp ones.
std::optional<BoundaryPoint> sharpest_concave_corner(const Boundary& boundary, Point centre, double radius,
                                                     bool outer_only);

/// The nearest point of the outline, nearer than `reach`, in the wedge that opens to the left from one
/// direction to the other.
std::optional<BoundaryPoint> nearest_in_wedge(const Boundary& boundary, Point origin, Point from, Point to,
                                              double reach);

/// The point that lies a way along the ring from `start`, no more than once round.
Point walk_boundary(const Shape& rings, const BoundaryPoint& start, double way, bool forward);

/// The direction, away from `start`, of the outline between two distances from it, on the side that gets
/// farther along `direction`. Backward when they get equally far.
Point outline_direction(const Shape& rings, const BoundaryPoint& start, Point direction, double near,
                        double far);

}  // namespace purnel
