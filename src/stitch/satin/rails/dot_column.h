#pragma once

#include "document/design_object.h"
#include "stitch/satin/column/column.h"

namespace purnel {

/// The column that covers the `dot` of a line of this width. Its rungs lie across the dot's direction.
Column dot_column(const LinePath& line, double width);

}  // namespace purnel
