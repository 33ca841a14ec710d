#pragma once

#include <memory>

#include "design/objects/object_stitches.h"
#include "document/design_object.h"
#include "stitch/photo/tones/prepared_photo.h"

namespace purnel {

/// The picture that a design holds, ready for sewing. The last few are remembered, and so is the `Error` of
/// one that can't be read.
std::shared_ptr<const PreparedPhoto> prepared_photo(const PhotoPicture& picture);

/// An area that has a picture, sewn as that photo; or no stitches, and a note that says why.
ObjectStitches photo_object(const DesignObject& object, const ObjectOutline& outline);

}  // namespace purnel
