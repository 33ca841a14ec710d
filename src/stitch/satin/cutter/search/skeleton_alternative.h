#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/column/column.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

/// Columns that follow a shape's skeleton: what cutting at corners is measured against.
struct SkeletonAlternative {
  std::vector<Column> columns;  // never empty
  bool from_fallback = false;   // it took options that are less trusted
};

/// `shape` is made of `rings`.
std::optional<SkeletonAlternative> skeleton_alternative(const Shape& rings, const ShapeProbe& shape);

}  // namespace purnel
