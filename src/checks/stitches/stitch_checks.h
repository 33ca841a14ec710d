#pragma once

#include <vector>

#include "checks/finding.h"
#include "design/plan_settings.h"
#include "design/stitched_design.h"
#include "document/design_object.h"

namespace purnel {

/// What a machine or a cloth takes badly in the stitches themselves: too short or too long ones, pieces
/// that no trimmer catches, tiny stitches in a row, crowded needle holes, thread that piles up, and long
/// jumps left uncut.
std::vector<Finding> check_stitches(const std::vector<DesignObject>& objects, const StitchedDesign& design,
                                    const PlanSettings& plan);

}  // namespace purnel
