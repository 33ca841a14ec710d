#pragma once

#include <cstddef>
#include <vector>

#include "design/objects/object_stitches.h"

namespace purnel {

/// The pieces that one group has in one separate area of a fill.
struct AreaGroup {
  std::size_t group = 0;
  std::vector<const StitchPiece*> pieces;  // never empty
};

/// One separate area with its groups, in sewing order.
using SewnArea = std::vector<AreaGroup>;

/// All areas of an object; one for an object that doesn't fall into several.
std::vector<SewnArea> groups_by_area(const ObjectStitches& stitches);

}  // namespace purnel
