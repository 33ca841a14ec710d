#pragma once

#include <vector>

#include "checks/finding.h"
#include "checks/travel/stitch_grid.h"
#include "document/design_object.h"

namespace purnel {

/// Whether `check_exposed_travel` has anything to do.
bool wants_exposed_travel(const StitchedDesign& design, bool over_sewn);

/// A note for each object with travel that lies across rows which are sewn already, and that nothing covers
/// later. With `over_sewn` that is what the user asked for, and there are none.
///
/// `PURNEL_TRAVEL_DEBUG` prints a line about every stretch that shows, however little.
std::vector<Finding> check_exposed_travel(const std::vector<DesignObject>& objects,
                                          const StitchedDesign& design, const StitchGrid& grid,
                                          bool over_sewn);

}  // namespace purnel
