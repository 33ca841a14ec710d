#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Closed lines of needle points that follow the outline inwards, `spacing` apart, the outermost first.
///
/// With `spiral` they are blended into one line, unless the shape has holes, falls apart on the way in, or a
/// stitch of that line would cross bare cloth.
std::vector<Polyline> ripple_fill(std::span<const Ring> rings, FillRule rule, double spacing,
                                  double stitch_length, bool spiral);

}  // namespace purnel
