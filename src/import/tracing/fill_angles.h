#pragma once

#include <vector>

#include "import/tracing/traced_item.h"

namespace purnel {

/// Sets the `fill_angle` of the regions that aren't satin, in their order. Neighbours get directions at least
/// 30° apart, so that the light tells them apart; of those a region takes the one that sews it in the fewest
/// runs.
void choose_fill_angles(std::vector<TracedItem>& items);

}  // namespace purnel
