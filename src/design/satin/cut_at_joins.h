#pragma once

#include <span>
#include <vector>

#include "stitch/satin/column/column.h"

namespace purnel {

/// Cuts columns in two where another one ends on them, or where the outline touched itself, if the shape can
/// then be sewn with fewer trims. The halves take their column's place in the list.
///
/// Only for 2 to 16 open columns, and never into more than 16; anything else comes back as it is.
std::vector<Column> cut_columns_at_joins(std::vector<Column> columns, std::span<const Point> pinches);

}  // namespace purnel
