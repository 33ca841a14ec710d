#pragma once

#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// About how many stitches it takes to cover an area; too many rather than too few. 0 for an object that
/// covers none.
///
/// A drawing in the wrong unit easily asks for more than fits into the memory, so this is asked first.
double fill_amount(const DesignObject& object, const ObjectOutline& outline, const PlanSettings& settings);

}  // namespace purnel
