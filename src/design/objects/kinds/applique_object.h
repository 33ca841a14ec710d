#pragma once

#include "design/objects/object_stitches.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// A piece of cloth sewn on, in three groups with a stop between them: a line that shows where to lay it, an
/// open zig-zag that holds it while it is cut to size, and the satin that covers its edge. An object that
/// names one step gets that group alone.
ObjectStitches applique_object(const DesignObject& object, const ObjectOutline& outline,
                               const PlanSettings& settings);

}  // namespace purnel
