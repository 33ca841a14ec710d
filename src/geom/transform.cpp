/*
 * Inverts the linear part through the determinant first, because the new shift is the old one sent
 * through it, negated.
 */
#include "geom/transform.h"

#include "geom/transform_measures.h"

namespace purnel {

std::optional<Transform> Transform::inverse() const {
  double det = determinant(*this);
  if (std::abs(det) < 1e-12) return std::nullopt;
  Transform out{d / det, -b / det, -c / det, a / det, 0, 0};
  out.e = -(out.a * e + out.c * f);
  out.f = -(out.b * e + out.d * f);
  return out;
}

}  // namespace purnel
