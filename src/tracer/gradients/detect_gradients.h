#pragma once

// Where does the picture's colour change smoothly along one direction? A palette would cut such a ramp into
// bands.

#include <cstdint>
#include <vector>

#include "image/rgba_image.h"
#include "tracer/pixels/gradient.h"

namespace purnel {

using GradientIndex = std::uint16_t;
inline constexpr GradientIndex no_gradient = 0xFFFF;

struct GradientRegions {
  /// At most 1000, that of the largest area first.
  std::vector<LinearGradient> gradients;
  /// For each pixel.
  std::vector<GradientIndex> gradient_at;
};

GradientRegions detect_gradients(const RgbaImage& picture);

}  // namespace purnel
