#pragma once

#include "stitch/satin/skeleton/grid/skeleton_graph.h"

namespace purnel {

/// Rids a skeleton of what thinning has made and the shape doesn't show: spurs into bumps and corners of the
/// outline, and short links between the two halves of one junction. Loops always stay.
void prune_skeleton(SkeletonGraph& graph, const Boundary& boundary);

}  // namespace purnel
