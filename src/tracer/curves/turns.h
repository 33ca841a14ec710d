#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/point.h"

// Where a line of evenly spaced points turns sharply. The turn at a point is the angle, in degrees from 0 to
// 180, between the way from the point `window` steps before it and the way to the one `window` steps after.

namespace purnel {

/// The turn at each point. It is 0 where an open line is too short for the window, and may be given as 0
/// where it is below `least`: most points are such, and are spared an arc tangent.
std::vector<double> turning_angles(std::span<const Point> points, bool closed, std::size_t window,
                                   double least);

/// The points, in rising order, where the turn has a peak of at least `least`, each more than `window` steps
/// after the one before. Both ends of an open line are among them.
std::vector<std::size_t> find_breaks(std::span<const Point> points, bool closed, std::size_t window,
                                     double least);

}  // namespace purnel
