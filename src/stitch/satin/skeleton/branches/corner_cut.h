#pragma once

#include <optional>

#include "stitch/satin/skeleton/branches/cuts.h"
#include "stitch/satin/skeleton/branches/skeleton_branches.h"

namespace purnel {

/// How a sharp bend is shared out: the wider branch takes the whole corner, as the stem of an L does, and the
/// other is cut off along its side.
struct CornerCut {
  const Branch* main;
  const Branch* other;
  CastCut cast;
  Point inside_main;      // where the main branch is still itself; from here it ends in the cut's direction
  bool is_recut = false;  // turned square to the other branch
};

/// For a joint of two branches. None when the bend has no inner corner to cut from.
std::optional<CornerCut> corner_cut(const Boundary& boundary, const Junction& corner,
                                    const BranchOptions& options);

}  // namespace purnel
