#pragma once

#include "geom/point.h"

namespace purnel {

/// One cubic Bezier segment.
struct FitCubic {
  Point start;
  Point control1;
  Point control2;
  Point end;

  /// With its controls at the thirds.
  static FitCubic straight(Point from, Point to) {
    return {from, from + (to - from) / 3, from + 2 * (to - from) / 3, to};
  }

  /// For `t` from 0 to 1.
  Point at(double t) const {
    double rest = 1 - t;
    return start * (rest * rest * rest) + control1 * (3 * rest * rest * t) + control2 * (3 * rest * t * t) +
           end * (t * t * t);
  }

  /// The derivative of `at`.
  Point velocity(double t) const {
    double rest = 1 - t;
    return (control1 - start) * (3 * rest * rest) + (control2 - control1) * (6 * rest * t) +
           (end - control2) * (3 * t * t);
  }

  /// Whether both controls lie within 1e-9 of their ends, which is how paths store a straight side.
  bool is_line() const { return distance(start, control1) <= 1e-9 && distance(end, control2) <= 1e-9; }

  FitCubic reversed() const { return {end, control2, control1, start}; }

  /// The area that a ray from (0, 0) sweeps along it; those of a closed chain add up to its signed area.
  double swept_area() const {
    auto [x0, y0] = start;
    auto [x1, y1] = control1;
    auto [x2, y2] = control2;
    auto [x3, y3] = end;
    return (x0 * (6 * y1 + 3 * y2 + y3) + 3 * (x1 * (-2 * y0 + y2 + y3) - x2 * (y0 + y1 - 2 * y3)) -
            x3 * (y0 + 3 * y1 + 6 * y2)) *
           0.05;
  }

  friend bool operator==(const FitCubic&, const FitCubic&) = default;
};

inline bool is_finite(const FitCubic& cubic) {
  return is_finite(cubic.start) && is_finite(cubic.control1) && is_finite(cubic.control2) &&
         is_finite(cubic.end);
}

}  // namespace purnel
