#pragma once

#include <optional>

#include "stitch/satin/column/column.h"

namespace purnel {

/// One column through a whole shape, however wide, with its rungs square to a smooth centre line: rows laid
/// along them turn with the shape. `rings` holds the outline first; with a hole the column goes round that.
///
/// None unless the shape is a band: half as long again as wide, without bends so tight that the rungs fan out
/// or cross, and covered by the column to within 3 %.
std::optional<Column> turning_column(const Shape& rings);

}  // namespace purnel
