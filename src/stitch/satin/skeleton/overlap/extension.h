#pragma once

#include <cmath>
#include <optional>

#include "stitch/satin/skeleton/grid/boundary.h"

namespace purnel {

/// Carries a line on from its last point, along a unit vector, to 0.05 mm short of the outline. False, and
/// nothing added, when the outline is not within `reach` that way.
inline bool extend_to_outline(Polyline& line, Point direction, double reach, const Boundary& boundary) {
  constexpr double gap = 0.5;
  Point end = line.back();
  std::optional<BoundaryPoint> hit = boundary.cast_ray(end, direction, reach);
  if (hit) line.push_back(end + (hit->point - end) * (1 - gap / std::fmax(distance(end, hit->point), gap)));
  return hit.has_value();
}

}  // namespace purnel
