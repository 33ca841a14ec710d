#pragma once

#include "checks/stitches/stitch_bands.h"
#include "checks/tallies.h"

namespace purnel {

/// The spots where so many needle holes lie together that they can cut the cloth, scored by their number. A
/// spot belongs to the object whose needle made it crowded.
Tallies find_bunched_holes(const StitchedDesign& design, const Box& extent, const StitchBands& stitches);

}  // namespace purnel
