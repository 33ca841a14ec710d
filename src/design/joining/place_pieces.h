#pragma once

#include "design/joining/sewn_section.h"
#include "design/objects/object_stitches.h"
#include "design/order/together/work_items.h"
#include "design/searches/object_searches.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// Decides in which order and from which end the pieces of an object are sewn, and joins them.
///
/// `own_area` is what they cover, none for lines; `state` is what the object before has left. Nothing else
/// goes into the result, so an object can be tried out from several states: what `searches` remembers only
/// saves time.
SewnSection place_object(const TravelPlan& plan, const PlanWorkItem& item, const ObjectStitches& stitches,
                         const OwnArea* own_area, const ThreadState& state, ObjectSearches& searches);

}  // namespace purnel
