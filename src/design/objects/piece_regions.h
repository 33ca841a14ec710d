#pragma once

#include <cstddef>
#include <vector>

#include "design/objects/object_stitches.h"

namespace purnel {

/// In which of the separate areas of the filled shape each piece lies, or which one is nearest.
///
/// A shape in several parts is sewn part by part, so that the thread needn't go round them all once for
/// the underlay and again for the top. Empty where that makes no difference: one area, one group, or
/// groups that stand apart anyway by a stop or a colour.
std::vector<std::vector<std::size_t>> piece_regions(const ObjectStitches& stitches);

}  // namespace purnel
