#pragma once

#include "document/design_object.h"
#include "stitch/photo/tones/prepared_photo.h"

namespace purnel {

/// The picture that a design holds, ready for sewing; or an `Error` that says why it can't be read. However
/// many objects show it, it is decoded once, paid for once by the whole run, and kept to the end.
const PreparedPhoto& prepared_photo(const PhotoPicture& picture);

}  // namespace purnel
