#pragma once

#include "document/design_object.h"

namespace purnel {

/// How far an object's stitches reach beyond its path (0.1 mm).
double object_reach(const DesignObject& object);

/// The box in which an object's stitches can fall; turned inside out (`min` above `max`) for an object
/// without points.
Box object_bounds(const DesignObject& object);

}  // namespace purnel
