#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

struct SortedRings {
  Shape plain;                  // cross nothing
  std::vector<Shape> crossing;  // each with all rings that cross, hold or lie in one another
};

/// Finds the rings that cross each other or themselves: they are no outline until they are normalized.
/// Rings that only touch don't cross.
SortedRings sort_out_crossing_rings(const Shape& rings);

}  // namespace purnel
