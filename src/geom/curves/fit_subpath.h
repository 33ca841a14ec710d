#pragma once

#include <optional>
#include <span>

#include "geom/curves/bezier_path.h"

namespace purnel {

/// Few curves that follow a flattened outline within `tolerance`: sharp at its corners, smooth elsewhere, and
/// plain lines where it runs straight. (Outlines of pixels are noisy, and need the tracer's fitting.)
///
/// A point is a corner when the outline turns there by more than 75°, or by more than half of
/// `corner_degrees` and half as much again as at either neighbour. None for fewer than two different points,
/// or fewer than three when closed.
std::optional<BezierSubpath> fit_bezier_subpath(std::span<const Point> points, bool closed, double tolerance,
                                                double corner_degrees);

}  // namespace purnel
