#pragma once

#include <optional>
#include <span>

#include "stitch/satin/column/column.h"

namespace purnel {

/// One column that follows a whole arc, crescent or U, in place of the columns that it was cut into at its
/// bends. None unless the shape bends smoothly and the one column is no worse than they are.
std::optional<Column> merge_into_one_column(const Shape& rings, std::span<const Column> cut);

}  // namespace purnel
