#pragma once

#include "geom/point.h"

// Satin stitches too long to be sewn in one, and those that are bent for their looks.

namespace purnel {

/// Cuts whatever is longer than `length` into equal pieces. The cuts of stitches side by side are staggered,
/// so that they don't show as a line. A length that isn't positive and finite cuts nothing.
Polyline split_long_stitches(const Polyline& points, double length);

/// Split satin: cuts every stitch where it passes a grid of this length, which lies along the stitch's
/// `reference` and moves on by a quarter from stitch to stitch.
Polyline cut_on_grid(const Polyline& top, const Polyline& reference, double length);

/// Bends every stitch over 0.6 mm into an S.
Polyline bend_stitches(const Polyline& top);

}  // namespace purnel
