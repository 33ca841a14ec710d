#pragma once

#include "design/objects/object_analysis.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

// What an object's stitches cover, as far as its geometry and its settings tell before it is stitched.

namespace purnel {

/// Whether the stitches lie on the area as it is drawn, evenly: unfaded fills, contours and appliqués.
bool covers_own_area(const DesignObject& object);

/// Whether the rows of a fill lie so close together that nothing under them shows.
bool has_dense_rows(const Params& params, const PlanSettings& settings);

/// The outlines of all parts of a satin object, to be read under the non-zero rule.
Shape satin_outline_parts(const ObjectAnalysis& analysis);

}  // namespace purnel
