#pragma once

#include <optional>

#include "document/design_object.h"

namespace purnel {

/// What is sewn of a fill from which thin lines stick out, such as the spokes of a wheel: an area without
/// them, and the lines along their middle, as its rows would miss them. `left` is what later objects leave of
/// it. None for an object without such lines, and for one that was asked to be a fill.
std::optional<ObjectOutline> strokes_apart(const DesignObject& object, const ObjectOutline& left);

}  // namespace purnel
