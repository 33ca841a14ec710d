#pragma once

#include <vector>

#include "import/tracing/traced_item.h"

namespace purnel {

/// The items as they should be sewn: layer by layer with few thread changes, marked for satin or given a fill
/// angle, and regions that follow each other and are sewn alike made one.
///
/// In `region_mode` items lie on top of each other: none comes before an earlier one under it, and none are
/// merged.
std::vector<TracedItem> order_traced_shapes(std::vector<TracedItem> items, bool region_mode);

}  // namespace purnel
