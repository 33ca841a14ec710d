#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "geom/polygons/triangulation.h"

namespace purnel {

/// What the reduction of the axis did to a triangle. It tells how a column that ends there is closed.
struct TriangleMarks {
  bool removed = false;               // it belongs to a pruned limb
  std::optional<TriangleEdge> cut;    // where it was parted from a junction
  std::optional<std::size_t> tip;     // a sharp corner of the outline that its column has to reach
  std::vector<std::size_t> absorbed;  // the tips of the limbs that were pruned into it
};

}  // namespace purnel
