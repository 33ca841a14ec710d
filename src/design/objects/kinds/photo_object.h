#pragma once

#include "design/objects/object_stitches.h"
#include "document/design_object.h"

namespace purnel {

/// An area that has a picture, sewn as that photo; or no stitches, and a note that says why.
ObjectStitches photo_object(const DesignObject& object, const ObjectOutline& outline);

}  // namespace purnel
