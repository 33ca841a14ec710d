#pragma once

#include <span>
#include <vector>

#include "stitch/satin/skeleton/branches/skeleton_branches.h"

namespace purnel {

/// The part of the shape round a joint, where its width says nothing about the branches that meet there.
struct JointDisc {
  Point centre;
  double radius = 0;
};

/// The middle of one column to be: segments that run on into each other, as one line.
struct BranchCentreline {
  EndLink start;  // `Continue` only where the line is a loop
  EndLink end;
  Polyline points;
  std::vector<JointDisc> discs;  // of the joints that it passes, without those at its ends
};

/// Every living segment is in one of the lines. Those with ends come first, then the loops.
std::vector<BranchCentreline> branch_centrelines(const Skeleton& skeleton,
                                                 std::span<const SegmentEnds> end_links);

}  // namespace purnel
