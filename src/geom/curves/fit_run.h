#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/curves/cubic.h"

// The inside of `fit_bezier_subpath`: a smooth chain of cubics from one corner to the next. Its points
// are an outline's own, few and exact, so it also minds what a cubic does between them and merges neighbours.
// The tracer's `fit_cubics` has a point for every pixel, needs neither, and gives up early to be fast.

namespace purnel {

/// Appends the cubics. Neighbouring points must differ. A given tangent is a unit vector in the direction of
/// travel; a missing one is estimated from the last three points at its end.
void fit_run(std::span<const Point> run, std::optional<Point> start_tangent, std::optional<Point> end_tangent,
             double tolerance, std::vector<FitCubic>& cubics);

/// None for a vector of 1e-12 or shorter, and for one that isn't finite.
std::optional<Point> direction_of(Point way);

/// How sharply a line turns at `point`, from 0 to π; 0 where it has no direction.
double turn_angle_at(Point before, Point point, Point after);

}  // namespace purnel
