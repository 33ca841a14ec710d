#pragma once

#include "document/design_object.h"

namespace purnel {

/// The line that the rows of a fill are to follow, in the design's coordinates; empty without one.
Polyline guide_line(const DesignObject& object);

}  // namespace purnel
