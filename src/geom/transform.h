#pragma once

#include <optional>

#include "geom/point.h"

namespace purnel {

/// x' = a·x + c·y + e, y' = b·x + d·y + f: the order of an SVG matrix.
struct Transform {
  double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  friend bool operator==(const Transform&, const Transform&) = default;

  Point operator()(Point p) const { return {a * p.x + c * p.y + e, b * p.x + d * p.y + f}; }

  /// Without the shift: for directions and sizes.
  Point linear(Point p) const { return {a * p.x + c * p.y, b * p.x + d * p.y}; }

  /// `outer * inner` applies `inner` first.
  friend Transform operator*(const Transform& outer, const Transform& inner) {
    return {outer.a * inner.a + outer.c * inner.b,           outer.b * inner.a + outer.d * inner.b,
            outer.a * inner.c + outer.c * inner.d,           outer.b * inner.c + outer.d * inner.d,
            outer.a * inner.e + outer.c * inner.f + outer.e, outer.b * inner.e + outer.d * inner.f + outer.f};
  }

  /// None when the determinant is below 1e-12.
  std::optional<Transform> inverse() const;
};

}  // namespace purnel
