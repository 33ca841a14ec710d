#pragma once

#include <functional>
#include <span>
#include <vector>

#include "stitch/satin/sewing/satin_settings.h"

namespace purnel {

/// For every column the end rungs with which it reaches a little into a neighbour, so that no gap shows where
/// they meet. `is_inside` tells what all columns together cover.
///
/// An end has none where it lies on the border of that area, where another column goes on from the same rung,
/// or deep inside another column.
std::vector<ColumnEnds> clip_column_part(std::span<const Column> columns,
                                         const std::function<bool(Point)>& is_inside);

/// The same for columns that were drawn one by one: what they cover is the open ones' outlines.
std::vector<ColumnEnds> clip_column_part(std::span<const Column> columns);

}  // namespace purnel
