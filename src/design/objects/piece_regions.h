#pragma once

#include "design/objects/object_stitches.h"

namespace purnel {

/// Sets `piece_regions`: in which of the `separate_areas` of the filled shape each piece lies, or which one
/// is nearest.
///
/// A shape in several parts is sewn part by part, so that the thread needn't go round them all once for
/// the underlay and again for the top. Empty where that makes no difference: one area, one group, or
/// groups that stand apart anyway by a stop or a colour.
void find_piece_regions(ObjectStitches& stitches);

}  // namespace purnel
