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

/// Whether each has its ends on the two sides of the other. To touch is not to cross.
inline bool cross_properly(const Segment& a, const Segment& b) {
  auto straddles = [](const Segment& line, const Segment& other) {
    return cross(line.to - line.from, other.from - line.from) *
               cross(line.to - line.from, other.to - line.from) <
           0;
  };
  return straddles(a, b) && straddles(b, a);
}

}  // namespace purnel
