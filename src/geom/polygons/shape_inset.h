#pragma once

#include <span>
#include <vector>

#include "geom/polygons/shapes.h"

namespace purnel {

/// Shrinks one shape by many different depths, much sooner than `offset_shape` where the depth is large. For
/// a convex ring `ConvexInset` is quicker still.
///
/// The results are the same but for rounding, and for one thing: the corners of an area that has shrunk away
/// no longer cut into its neighbours.
///
/// Built once, then only read, from any number of threads.
class ShapeInset {
 public:
  ShapeInset(std::span<const Ring> rings, FillRule rule) : areas_(areas_to_offset(rings, rule)) {}

  /// `depth` is positive.
  Shape shrunk_by(double depth) const;

 private:
  std::vector<OverlayPolygon> areas_;
};

}  // namespace purnel
