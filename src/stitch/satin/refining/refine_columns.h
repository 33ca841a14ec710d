#pragma once

#include "stitch/satin/column/column.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

/// The column with mended ends and automatic sync pairs, each only where the column suits the shape no
/// worse for it. Unless `skip_end_check` is set, an end that would come to lie inside the shape stays as
/// it was.
Column refine_columns(const Column& column, const ShapeProbe& shape, bool skip_end_check);

/// Whether each end of the column is also an end of `other`, or comes to a point.
bool columns_share_ends(const Column& column, const Column& other);

/// The column with mended ends, if it then suits the shape no worse and still ends where it did. Else as it
/// is.
Column resynced_in_place(Column column, const ShapeProbe& shape);

/// Whether the rung's middle and quarter points are inside the shape, more than 0.1 mm off its outline.
bool inside_with_margin(const ShapeProbe& shape, const Rung& rung);

}  // namespace purnel
