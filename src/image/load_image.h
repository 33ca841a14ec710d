#pragma once

#include "base/bytes.h"
#include "image/image_error.h"
#include "image/rgba_image.h"

namespace purnel {

/// Which pixels does this PNG, JPEG, WebP, GIF, BMP or TIFF file hold?
///
/// The leading bytes tell the format. The answer is the first frame, upright, as the file has it: no gamma or
/// colour profile is applied. It never has a zero side nor more than 64 megapixels (of 2^20 pixels): a
/// picture of up to 192 is shrunk to that, a larger one is refused from its header. Throws `ImageError`.
RgbaImage load_image(ByteView bytes);

}  // namespace purnel
