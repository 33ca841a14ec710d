#pragma once

#include <cstddef>
#include <span>

#include "stitch/satin/column/column.h"

namespace purnel {

/// The flaws of one way to cut a shape into columns. Fewer is better in each.
struct ColumnSetScore {
  std::size_t worst_slant = 0;  // of one column, in whole degrees
  std::size_t slanted_rungs = 0;
  std::size_t rungs_along_edges = 0;
  std::size_t rungs_outside = 0;
  std::size_t narrow_ends = 0;
  std::size_t inner_corner_rungs = 0;
  std::size_t crowded_stitches = 0;
  friend bool operator==(const ColumnSetScore&, const ColumnSetScore&) = default;
};

ColumnSetScore column_set_score(const Shape& rings, std::span<const Column> columns);

/// Whether `second` slants no more than `first` and is within 2 of it in every other count.
bool is_about_as_good(const ColumnSetScore& second, const ColumnSetScore& first);

}  // namespace purnel
