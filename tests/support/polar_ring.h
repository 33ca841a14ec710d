#pragma once

#include <cmath>
#include <numbers>

#include "geom/point.h"

namespace purnel {

/// A disc, a flower or a star: points at even angles round `middle`, each `radius_at(angle)` away from it.
template <class RadiusAt>
Ring polar_ring(int points, RadiusAt radius_at, Point middle = {}) {
  Ring ring;
  for (int i = 0; i < points; ++i) {
    double angle = 2 * std::numbers::pi * i / points;
    ring.push_back(middle + radius_at(angle) * Point{std::cos(angle), std::sin(angle)});
  }
  return ring;
}

}  // namespace purnel
