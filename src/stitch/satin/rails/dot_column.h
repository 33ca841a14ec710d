#pragma once

#include "document/design_object.h"
#include "stitch/satin/column/column.h"

namespace purnel {

/// The column that covers all that a pen of this width does along a line that is a `dot`. Its rungs lie
/// across the dot's direction.
Column dot_column(const LinePath& line, double width);

/// The outline of what a pen leaves on a triangle or another ring that turns one way, and only in corners
/// that the pen draws sharp. Empty for any other.
Ring sharp_outline(const LinePath& ring, double width);

}  // namespace purnel
