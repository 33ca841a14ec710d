#pragma once

#include <optional>
#include <vector>

#include "checks/finding.h"
#include "design/plan_settings.h"
#include "design/stitched_design.h"
#include "document/design_object.h"
#include "params/machines/hoop.h"

namespace purnel {

/// Tests a compiled design against its hoop, its machine and the cloth (`plan.limits`); errors come
/// first. `cloth` is the colour on which thread lies where nothing else is sewn.
///
/// When the budget ends, it gives what it has found, with a warning that it stopped early.
std::vector<Finding> check_design(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                                  const PlanSettings& plan, const std::optional<HoopSize>& hoop, Rgb cloth);

/// Those of its findings that tell why an object, which was meant to be sewn, is missing from the design.
std::vector<Finding> left_out_objects(const std::vector<DesignObject>& objects, const StitchedDesign& design);

}  // namespace purnel
