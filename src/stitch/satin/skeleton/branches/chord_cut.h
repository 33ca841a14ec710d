#pragma once

#include "stitch/satin/skeleton/grid/boundary.h"

namespace purnel {

/// A straight cut across the shape. The branch that it ends lies on the left of the way from `a` to `b`.
struct ChordCut {
  BoundaryPoint a;
  BoundaryPoint b;
  bool pinch = false;          // parts two loops that touch, and ends no branch
  bool straight_pair = false;  // its branch goes on in line beyond a crossing
};

}  // namespace purnel
