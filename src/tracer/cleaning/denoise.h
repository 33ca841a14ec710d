#pragma once

#include "image/rgba_image.h"

namespace purnel {

/// Flattens grain and keeps edges: each opaque pixel is averaged with its opaque neighbours, which weigh the
/// more the nearer their colour is to its own. Alpha stays as it is.
RgbaImage denoise_picture(RgbaImage picture);

}  // namespace purnel
