#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/cutter/search/column_search.h"
#include "stitch/satin/cutter/search/skeleton_alternative.h"

namespace purnel {

/// What there is besides cutting one shape, worked out at the first need. Borrows the rings.
class ShapeAlternatives {
 public:
  explicit ShapeAlternatives(const Shape& rings) : rings_(rings), shape_(rings) {}

  const ShapeProbe& shape() const { return shape_; }
  const std::optional<SkeletonAlternative>& lazy_skeleton_columns();

 private:
  const Shape& rings_;
  ShapeProbe shape_;
  bool has_tried_skeleton_ = false;
  std::optional<SkeletonAlternative> skeleton_;
};

/// One pass over a shape: its cut columns, or those along its skeleton where these are plainly better.
/// Never an empty list.
std::optional<std::vector<Column>> choose_columns(ColumnSearch& search, ShapeAlternatives& alternatives);

}  // namespace purnel
