#pragma once

#include <optional>

#include "image/rgba_image.h"

namespace purnel {

/// A sprite with each pixel drawn as 4 × 4: else its eyes would count as noise, and its corners be rounded.
///
/// A sprite has few colours, hard edges, and pixels larger than 1 mm on the cloth. For other pictures there
/// is none: a small picture of a smooth logo would become a staircase.
std::optional<RgbaImage> enlarged_sprite(const RgbaImage& picture, double pixel_mm);

}  // namespace purnel
