#pragma once

#include <optional>
#include <span>
#include <vector>

#include "design/objects/object_stitches.h"
#include "design/plan_settings.h"
#include "document/design_object.h"

namespace purnel {

/// Fills an area with rows, over an edge walk and underlay rows where the object and the fabric ask for
/// them: up to three groups, of which the last holds the top rows and is always there.
///
/// Also what everything becomes that can't be sewn in its own kind. With `end`, the last rows are laid
/// out to finish near that point, unless they follow a guide line.
std::vector<PieceGroup> fill_with_underlay(std::span<const Ring> rings, FillRule rule,
                                           const DesignObject& object, const PlanSettings& settings,
                                           std::optional<Point> end);

/// How much of what is `sewn` of a fill is too thin for a stitch along its rows, from 0 to 1.
double bare_share(const DesignObject& object, const ObjectOutline& sewn, const PlanSettings& settings);

}  // namespace purnel
