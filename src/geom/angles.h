#pragma once

#include <cmath>

#include "geom/point.h"

// Turns between directions. "Left" is the side on which a ring of positive area has its inside.

namespace purnel {

/// From one direction to another, −π to π, positive to the left.
inline double turn_angle(Point from, Point to) {
  return std::atan2(cross(from, to), dot(from, to));
}

/// From 0 to π.
inline double angle_between(Point a, Point b) {
  return std::abs(turn_angle(a, b));
}

/// The direction turned a quarter to the left.
inline Point left_of(Point direction) {
  return {-direction.y, direction.x};
}

}  // namespace purnel
