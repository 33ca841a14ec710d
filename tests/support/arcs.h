#pragma once

#include <cmath>
#include <numbers>

#include "geom/point.h"

namespace purnel {

/// Part of a circle round (0, 0), from one angle to another, both ends included.
inline Polyline arc_line(double radius, double from, double to, int steps) {
  Polyline line;
  for (int i = 0; i <= steps; ++i) {
    double angle = from + (to - from) * i / steps;
    line.push_back(radius * Point{std::cos(angle), std::sin(angle)});
  }
  return line;
}

/// All of it; a `direction` of −1 goes the other way round.
inline Ring circle_ring(double radius, int points = 100, double start = 0, int direction = 1) {
  Ring ring = arc_line(radius, start, start + direction * 2 * std::numbers::pi, points);
  ring.pop_back();
  return ring;
}

}  // namespace purnel
