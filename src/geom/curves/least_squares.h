#pragma once

#include <limits>
#include <span>
#include <vector>

#include "geom/curves/cubic.h"

// Which one cubic lies nearest to a run of points? These are the steps that all curve fitting shares. A run
// needs a point, and has a parameter of the cubic for each of them.

namespace purnel {

/// Unit vectors that point from each end of a run into it.
struct EndTangents {
  Point start;
  Point end;
};

/// A first guess: the share of the run's length that lies before each point.
std::vector<double> chord_length_parameters(std::span<const Point> run);

/// From the run's first point to its last, with handles of these lengths.
FitCubic with_handles(std::span<const Point> run, EndTangents tangents, double first, double second);

/// With the handles that bring it nearest to the points at their parameters; with a third of the chord each
/// where those would point backwards.
FitCubic least_squares_cubic(std::span<const Point> run, std::span<const double> parameters,
                             EndTangents tangents,
                             double longest_handle = std::numeric_limits<double>::infinity());

/// Moves each parameter one Newton step towards the place on the cubic that is nearest to its point.
void improve_parameters(std::span<const Point> run, const FitCubic& cubic, std::span<double> parameters);

}  // namespace purnel
