#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/column/column.h"

namespace purnel {

/// Cuts a shape into columns along its chordal axis: the line through the middles of the edges between its
/// triangles. Open columns come first, then those round a hole. The rings are read under the even-odd rule.
///
/// None when a column would be wider than 8 mm or when the columns leave more than 1.5 % of the shape bare.
/// With `strict` also when the axis has a corner sharper than 60°, or a junction through which no two
/// branches plainly run on.
std::optional<std::vector<Column>> chordal_axis_columns(const Shape& rings, bool strict);

}  // namespace purnel
