#pragma once

#include <memory>
#include <span>

#include "design/objects/object_stitches.h"
#include "design/order/together/work_items.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// An object on its way into the design.
struct StitchedItem {
  PlanWorkItem item;
  ObjectStitches stitches;
  std::unique_ptr<const OwnArea> own_area;  // none for lines
};

/// Joins all objects, in sewing order, into one design.
///
/// How an object is sewn depends on where the one before has left the thread, so it would have to wait for
/// it. Instead many are sewn side by side from where the thread probably is; those that guessed wrong are
/// sewn again. The result is the same as one after another.
///
/// Looking for hidden ways may take this part of the run's budget, on top of it. The objects that are left
/// then are joined in haste.
void join_objects(const TravelPlan& plan, std::span<const StitchedItem> items, double part_of_budget,
                  StitchedDesign& design);

}  // namespace purnel
