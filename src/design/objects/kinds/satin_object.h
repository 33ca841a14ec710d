#pragma once

#include <span>

#include "design/objects/object_stitches.h"
#include "design/plan_settings.h"
#include "design/satin/satin_parts.h"

namespace purnel {

/// Sews a satin object that is cut into `parts`: what can't be satin is filled first, then the columns follow
/// in one last group. With several colours each takes its stripe of every column.
ObjectStitches satin_object(const DesignObject& object, const PlanSettings& settings,
                            std::span<const SatinPart> parts);

/// The widest gap between the top threads of a part, as it is sewn.
double sewn_spacing(const DesignObject& object, const PlanSettings& settings, const SatinPart& part);

}  // namespace purnel
