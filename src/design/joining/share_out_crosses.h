#pragma once

#include "design/joining/sewn_section.h"
#include "design/order/together/work_items.h"

namespace purnel {

/// Of squares that were sewn as one cross stitch: tells whose each stitch is, and how many each of them has.
/// One too small for a cross has none.
void share_out_crosses(const PlanWorkItem& item, SewnSection& section);

}  // namespace purnel
