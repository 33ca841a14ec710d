#pragma once

#include "design/objects/object_stitches.h"
#include "document/design_object.h"

namespace purnel {

/// Blanket stitch along every ring or line. The prongs point into the shape where there is one, and else to
/// the left of the line.
ObjectStitches blanket_object(const DesignObject& object, const ObjectOutline& outline);

}  // namespace purnel
