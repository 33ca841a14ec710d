#pragma once

// Which linear gradient describes these pixels?

#include <cstddef>
#include <optional>
#include <span>

#include "tracer/pixels/gradient.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

inline Point centre_of(PixelGrid grid, std::size_t pixel) {
  return {static_cast<double>(pixel % grid.width) + 0.5, static_cast<double>(pixel / grid.width) + 0.5};
}

/// A gradient of two to six stops that spans the samples. None when their colour changes in more than one
/// direction, too little, or in too many or too sudden turns. How well each pixel fits is not looked at.
std::optional<LinearGradient> fit_gradient(const RgbaImage& picture, std::span<const std::size_t> samples);

/// Lets the first and the last stretch of a fitted gradient go on until it spans the region, but by no more
/// than `most_pixels` at either end.
void extend_gradient(LinearGradient& gradient, PixelGrid grid, std::span<const std::size_t> region,
                     double most_pixels);

}  // namespace purnel
