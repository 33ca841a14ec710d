#pragma once

#include "checks/stitches/stitch_bands.h"
#include "checks/tallies.h"

namespace purnel {

/// The square millimetres on which more than `thickest_mm` of thread lie, scored by how much it is. A square
/// belongs to the object whose stitch came there first.
Tallies find_piled_thread(const StitchedDesign& design, const Box& extent, const StitchBands& stitches,
                          double thickest_mm);

}  // namespace purnel
