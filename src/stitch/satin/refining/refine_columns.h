#pragma once

#include <span>

#include "stitch/satin/column/column.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

/// The column with mended ends and automatic sync pairs, each only where the column suits the shape no
/// worse for it. Unless `skip_end_check` is set, an end that would come to lie inside the shape stays as
/// it was.
Column refine_columns(const Column& column, const ShapeProbe& shape, bool skip_end_check);

/// Whether each end of the column is also an end of `other`, or comes to a point.
bool columns_share_ends(const Column& column, const Column& other);

/// Whether the points at these fractions of the way from a to b are inside the shape, 0.1 mm off its outline.
bool inside_with_margin(const ShapeProbe& shape, std::span<const double> fractions, Point a, Point b);

}  // namespace purnel
