#pragma once

#include <optional>
#include <span>

#include "geom/point.h"

// Which points of a line or ring can go without moving it by more than a tolerance (Douglas-Peucker).

namespace purnel {

/// Each ring with fewer points. Rings of under 8 points stay as they are, collapsed ones are dropped.
Shape simplify_rings(std::span<const Ring> rings, double tolerance);
std::optional<Ring> simplify_ring(const Ring& ring, double tolerance);

/// The same way with fewer points, none of those left out farther than `tolerance` from it.
Polyline simplify_polyline(std::span<const Point> points, double tolerance);

/// Sets the marks of the points to keep between the first and the last one. Ends nearer to each other than
/// `least_chord` count as one point.
void douglas_peucker_marks(std::span<const Point> run, double tolerance, std::span<char> keep,
                           double least_chord = 1e-12);

}  // namespace purnel
