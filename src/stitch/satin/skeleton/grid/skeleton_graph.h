#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/skeleton/grid/boundary.h"
#include "stitch/satin/skeleton/grid/skeleton.h"
#include "stitch/satin/skeleton/grid/skeleton_cells.h"

namespace purnel {

struct SkeletonGraph {
  std::vector<SkeletonJoint> joints;
  std::vector<SkeletonSegment> segments;
};

/// The lines of a thinned raster as joints and smooth segments, pruned. None when they neither end nor fork,
/// and when there are more than 1,500 of them.
std::optional<SkeletonGraph> skeleton_graph(const SkeletonGrid& grid, const Boundary& boundary);

}  // namespace purnel
