#pragma once

#include <span>

#include "geom/curves/cubic.h"
#include "geom/point.h"

// Has a fitted curve strayed from the points that it stands for?

namespace purnel {

/// Whether each of `points` lies within `reach`, inclusive, of one of `targets`. False for a reach that isn't
/// above 0. The time is linear in both lists, and shortest when they follow the same line.
bool all_points_near(std::span<const Point> points, std::span<const Point> targets, double reach);

/// The largest distance from one of the points to the place on the cubic that is nearest to it.
double max_nearest_distance(std::span<const Point> points, const FitCubic& cubic);

}  // namespace purnel
