#pragma once

#include "design/objects/object_stitches.h"
#include "design/plan_settings.h"
#include "document/design_object.h"
#include "stitch/fill/row_fill.h"

// Areas that are covered with a pattern: what each kind makes of an object's settings. `outline` is what is
// sewn of the object. A pattern that would have too many parts sews nothing, and says so in a note.

namespace purnel {

ObjectStitches contour_object(const DesignObject& object, const ObjectOutline& outline,
                              const PlanSettings& settings);
ObjectStitches meander_object(const DesignObject& object, const ObjectOutline& outline,
                              const PlanSettings& settings);
ObjectStitches ripple_object(const DesignObject& object, const ObjectOutline& outline,
                             const PlanSettings& settings);
ObjectStitches cross_object(const DesignObject& object, const ObjectOutline& outline);
ObjectStitches tartan_object(const DesignObject& object, const ObjectOutline& outline,
                             const PlanSettings& settings);
ObjectStitches motif_object(const DesignObject& object, const ObjectOutline& outline,
                            const PlanSettings& settings, const Motif& motif);

}  // namespace purnel
