#pragma once

#include <vector>

#include "stitch/satin/skeleton/branches/branch_centrelines.h"

namespace purnel {

/// A centre line cut at its sharp corners, each piece carried straight on through the corner to a `Tip` at
/// the outline. The line itself when it has no such corner, and always when it is a loop.
std::vector<BranchCentreline> corner_pieces(const BranchCentreline& line, const Boundary& boundary);

/// Whether a centre line comes back to within 0.1 mm of its start.
inline bool is_loop(const Polyline& line) {
  return line.size() >= 4 && distance(line.front(), line.back()) < 1;
}

}  // namespace purnel
