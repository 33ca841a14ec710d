#pragma once

#include <span>

#include "stitch/satin/column/column.h"

namespace purnel {

/// Whether the columns' areas leave at most 0.3 mm² of the shape bare, and at most 0.5 % of it. What is
/// within 0.35 mm of a column doesn't count. `rings` holds the outline first. Never for a shape of more than
/// about 600 mm square.
bool columns_cover_shape(const Shape& rings, std::span<const Column> columns);

}  // namespace purnel
