#pragma once

#include <cstddef>

#include "geom/point.h"

namespace purnel {

/// A point of a skeleton's rings: `t` of the way from vertex `edge` of the ring to the next one.
struct BoundaryPoint {
  Point point;
  std::size_t ring = 0;
  std::size_t edge = 0;
  double t = 0;
};

/// A straight cut across the shape. The branch that it ends lies on the left of the way from `a` to `b`,
/// which here, as in all of the skeleton, is the side where the cross product is positive.
struct ChordCut {
  BoundaryPoint a;
  BoundaryPoint b;
  bool pinch = false;          // parts two loops that touch, and ends no branch
  bool straight_pair = false;  // its branch goes on in line beyond a crossing
};

}  // namespace purnel
