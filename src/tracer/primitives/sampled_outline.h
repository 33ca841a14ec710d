#pragma once

#include <optional>

#include "geom/curves/geom_path.h"

namespace purnel {

/// Anti-aliasing blunts a corner: within this reach of one, the curve may stray by so much more. In pixels.
inline constexpr double corner_reach = 3;
inline constexpr double corner_allowance = 0.75;

/// What all tests for exact shapes go by: the curve as it would be drawn, and the ellipse of the same
/// moments.
struct SampledOutline {
  Ring samples;
  double area = 0;
  Point centre;
  double major_radius = 0;
  double minor_radius = 0;
  /// Of the major axis, in radians; 0 when the two radii are nearly the same.
  double angle = 0;
  /// How far a sample may lie from a shape that is to take its place.
  double tolerance = 0;

  /// None for an outline that is open or too small to have a shape.
  static std::optional<SampledOutline> of(const GeomSubpath& outline, bool on_grid);

  /// The samples as seen from the centre, x running along `axis_angle`.
  Ring in_frame(double axis_angle) const;
};

}  // namespace purnel
