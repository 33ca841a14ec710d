#pragma once

#include "document/design_object.h"

namespace purnel {

/// The way of a broad pen without jags far smaller than the pen: steps of whole pixels, a trembling hand, the
/// errors of a satellite. Each would get a fan of stitches of its own, all on one spot.
///
/// A jag is where the line turns one way and back, or right round, within half its width. Corners stay, and
/// so do ends, the place where a ring begins, and whatever lies farther from a jag than the line is wide.
Polyline without_jags(const LinePath& line, double width);

}  // namespace purnel
