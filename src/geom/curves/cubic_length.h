#pragma once

#include "geom/curves/cubic.h"

// How long is a cubic, to a given accuracy? (`MeasuredPath` is quicker and rougher.) Its points must be
// finite.

namespace purnel {

double cubic_arc_length(const FitCubic& cubic, double accuracy);

/// The parameter at which the curve has run so far: 0 for no length, 1 for the whole curve's or more.
double cubic_parameter_at(const FitCubic& cubic, double length, double accuracy);

}  // namespace purnel
