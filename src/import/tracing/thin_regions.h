#pragma once

#include <vector>

#include "import/tracing/traced_item.h"

namespace purnel {

/// Sets every item's `layer` and `satin`. Thin regions are details, but one around most of the design is a
/// frame; a thin region is satin when nearly all columns that it falls into have a width that sews well.
/// Letters that are marked for satin already are details too.
void mark_thin_regions(std::vector<TracedItem>& items);

}  // namespace purnel
