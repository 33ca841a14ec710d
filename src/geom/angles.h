#pragma once

#include <cmath>
#include <numbers>

#include "geom/point.h"

// Turns between directions. "Left" is the side on which a ring of positive area has its inside.

namespace purnel {

inline constexpr double radians_per_degree = std::numbers::pi / 180;
inline constexpr double degrees_per_radian = 180 / std::numbers::pi;

/// Not the same in the last bit as `degrees * pi / 180`: where that stands, this would change results.
constexpr double radians(double degrees) {
  return degrees * radians_per_degree;
}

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
