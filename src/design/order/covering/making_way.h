#pragma once

#include <vector>

#include "design/order/covering/line_below.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// For each object, how it makes way for fills that were drawn on top of it. Only plain lines do.
std::vector<WayMade> lines_making_way(const std::vector<DesignObject>& objects, const PlanSettings& settings);

}  // namespace purnel
