#pragma once

#include "design/objects/object_stitches.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// Sews an object in the way of its `StitchKind`. `outline` is what is sewn of it; `analysis` is that of a
/// satin object if it has been made already.
ObjectStitches stitch_object(const DesignObject& object, const ObjectOutline& outline,
                             const PlanSettings& settings, std::shared_ptr<const ObjectAnalysis> analysis);

}  // namespace purnel
