#pragma once

#include <cmath>

#include "geom/point.h"

// Directions, as everything that is made of a skeleton speaks of them. "Left" is the side where the cross
// product is positive: the inside of a skeleton's rings, and on a screen with y down the right hand.

namespace purnel {

inline Point to_the_left(Point direction) {
  return {-direction.y, direction.x};
}

/// From −π to π, positive to the left.
inline double turn_between(Point from, Point to) {
  return std::atan2(cross(from, to), dot(from, to));
}

/// From 0 to π.
inline double angle_between(Point a, Point b) {
  return std::abs(turn_between(a, b));
}

/// Whether a result of `unit` is a direction, and not the zero that stands for none.
inline bool is_direction(Point direction) {
  return length(direction) > 0.5;
}

}  // namespace purnel
