#pragma once

#include "params/params.h"

// What a satin column's mean width decides when nobody asks for anything else. A width within 0.0001 mm of a
// limit counts as the limit, so that a 4 mm line is sewn alike at every angle.

namespace purnel {

/// What the usual stitch spacing is multiplied by: narrow columns pull together, wide ones lie open.
double spacing_factor(double width_mm);

/// None below `from_mm`, a walk along the centre up to 4 mm, else a walk along the edges and a zig-zag.
SatinUnderlayFlags underlay_for_width(double width_mm, double from_mm);

}  // namespace purnel
