#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/column/column.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

/// A column that meets the straight side of another one at a slant ends in rungs that slant too. This carries
/// its last square rung on instead, up to 1 mm into the other column, wherever that leaves nothing bare.
///
/// None when no end was squared. `shape` is made of `rings`.
std::optional<std::vector<Column>> square_join_ends(const Shape& rings, const ShapeProbe& shape,
                                                    std::vector<Column> columns);

}  // namespace purnel
