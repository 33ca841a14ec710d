#pragma once

#include <cstddef>
#include <vector>

#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// In which order the objects are sewn: each of their indices once.
std::vector<std::size_t> sewing_order(const std::vector<DesignObject>& objects, const PlanSettings& settings);

}  // namespace purnel
