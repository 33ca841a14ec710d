#pragma once

#include <string_view>
#include <vector>

#include "design/plan_settings.h"
#include "design/stitched_design.h"
#include "document/design_object.h"

namespace purnel {

/// Turns a document's objects into stitches: all of them in sewing order, each with its own kind of
/// stitch, joined into runs and colour blocks.
///
/// An object whose stitches can't be worked out is left out and says so in `notes`. The result is the
/// same with any number of threads.
StitchedDesign compile_design(std::string_view name, const std::vector<DesignObject>& objects,
                              const PlanSettings& settings);

}  // namespace purnel
