#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/column/column.h"

// The column cutter: how is a shape that is no single column sewn as satin?
//
// The shape is cut at its inner corners into `pieces/`, a piece is read as a column in `fitting/`, and the
// `search/` looks for cuts that leave nothing but columns. The other headers here polish and weigh the
// result.

namespace purnel {

struct CutColumns {
  /// Never empty.
  std::vector<Column> primary;

  /// The same shape with square ends where a column butts against another, if that is no worse.
  std::optional<std::vector<Column>> secondary;
};

/// `rings` holds the outline first, then its holes. None when no way to cut the shape was found, or none
/// within the work that one shape may take.
std::optional<CutColumns> cut_into_columns(const Shape& rings);

}  // namespace purnel
