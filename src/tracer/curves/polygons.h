#pragma once

#include <span>

#include "geom/point.h"
#include "tracer/curves/chains.h"

// Straight sides in place of curves that strayed (Douglas-Peucker). Their controls lie on their ends.

namespace purnel {

/// A closed chain through some of the ring's points, the first among them, that passes all others within
/// `tolerance`.
CubicChain fit_polygon(std::span<const Point> ring, double tolerance);

/// The same for an open line, from its first point to its last; needs a point.
CubicChain fit_open_polygon(std::span<const Point> line, double tolerance);

/// A side from each point to the next one that differs from it.
CubicChain sides_through(std::span<const Point> line);

}  // namespace purnel
