#pragma once

#include "design/objects/object_analysis.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

// What an object's stitches hide, as far as its geometry and its settings tell before it is stitched. Only
// what is dense hides anything, be it a fill that is cut back under it or thread on its way: its threads
// leave no gap wider than 1 mm.

namespace purnel {

/// Appliqués, and fills and contours that are dense all over. A satin hides as far as its parts are dense.
/// Stitches placed by hand hide nothing: they needn't fill their outline.
bool hides_cloth(const DesignObject& object, const PlanSettings& settings);

bool is_dense(const AnalysedPart& part);

/// The outlines of the dense parts of a satin object, to be read under the non-zero rule.
Shape satin_outline_parts(const ObjectAnalysis& analysis);

}  // namespace purnel
