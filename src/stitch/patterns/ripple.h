#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Closed lines of needle points that follow the outline inwards, `spacing` apart, the outermost first.
///
/// With `spiral` they are blended into one line, unless the shape has holes or falls apart on the way in, or
/// that line would cross itself or bare cloth, or leave an arm of the shape bare.
std::vector<Polyline> ripple_fill(std::span<const Ring> rings, FillRule rule, double spacing,
                                  double stitch_length, bool spiral);

}  // namespace purnel
