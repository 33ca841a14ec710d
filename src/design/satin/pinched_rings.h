#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

struct UnpinchedRings {
  Shape rings;
  std::vector<Point> pinches;  // where a ring was split
};

/// Splits every ring that passes twice through one point, such as a figure of eight, into its loops. A loop
/// keeps at least 3 points.
UnpinchedRings split_at_pinches(const Shape& rings);

}  // namespace purnel
