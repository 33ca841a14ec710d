#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// What is left to sew of each object where later ones cover it; none for an object that keeps its own
/// outline. For now nothing is cut.
std::vector<std::optional<ObjectOutline>> cut_outlines(const std::vector<DesignObject>& objects,
                                                       std::span<const std::size_t> order,
                                                       const PlanSettings& settings);

}  // namespace purnel
