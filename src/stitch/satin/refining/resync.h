#pragma once

#include <optional>

#include "stitch/satin/column/column.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

/// Mends the ends of an open column where one rail starts with the shape's cap, so that the first rungs lie
/// along the end and not across the column: the cap becomes the end rung, tied to the rest by a new sync
/// pair. None when neither end asks for it.
std::optional<Column> resync_column(const Column& column, const ShapeProbe& shape);

}  // namespace purnel
