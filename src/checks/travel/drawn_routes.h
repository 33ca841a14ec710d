#pragma once

#include <vector>

#include "checks/finding.h"
#include "checks/travel/stitch_grid.h"

namespace purnel {

/// A note for each way that somebody drew for the thread and of which 2 mm or more stand out: where nothing
/// covers it later, it shows as much as its colour differs from the stitches or the cloth under it.
/// They are added to `findings` one by one, and stay there when the budget ends.
void check_drawn_routes(const StitchedDesign& design, const StitchGrid& grid, Rgb cloth,
                        std::vector<Finding>& findings);

}  // namespace purnel
