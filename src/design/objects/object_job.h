#pragma once

#include "design/objects/object_stitches.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// The stitches of one object, sewn in `outline` (its own, or what later objects leave of it).
///
/// Never throws what the object can cause: an object that can't be sewn, or that takes more than its share of
/// the budget, gives no stitches and a note. Objects are stitched side by side, so nothing in here may depend
/// on another one.
ObjectStitches stitch_object_job(const DesignObject& object, const ObjectOutline& outline,
                                 const PlanSettings& settings,
                                 std::shared_ptr<const ObjectAnalysis> analysis = {});

/// Whether the object will be left out whatever the rest of the design is: it is too far away or too large.
bool is_beyond_sewing(const DesignObject& object, const PlanSettings& settings);

}  // namespace purnel
