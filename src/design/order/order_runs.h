#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// Shortens the needle's way through each run of plain objects that follow each other in one thread.
///
/// The first object of a run stays first, and objects within 0.5 mm of each other keep their order, but for
/// lines of running stitch. Objects that aren't plain don't move at all. The order is a right one after every
/// run, so the budget may end at any time.
void order_runs(const std::vector<DesignObject>& objects, std::span<std::size_t> order);

}  // namespace purnel
