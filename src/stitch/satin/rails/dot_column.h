#pragma once

#include "document/design_object.h"
#include "stitch/satin/column/column.h"

namespace purnel {

/// The column that covers all that a pen of this width does along a line that is a `dot`. Its rungs lie
/// across the dot's direction.
Column dot_column(const LinePath& line, double width);

}  // namespace purnel
