#pragma once

#include <cstdint>

#include "image/image_size.h"
#include "image/rgba_image.h"

namespace purnel {

/// The size, in nearly the same proportions, at which a picture has at most `most_pixels`. No side becomes 0.
ImageSize size_within(ImageSize size, std::uint64_t most_pixels);

/// The picture with at most `most_pixels`, each the mean of a block. Colours count by their alpha, so that
/// what is invisible doesn't tint an edge. A picture that is small enough comes back as it is.
RgbaImage downscale_box_average(RgbaImage image, std::uint64_t most_pixels);

}  // namespace purnel
