#pragma once

// Which linear gradient describes these pixels?

#include <optional>

#include "tracer/gradients/pixel_set.h"
#include "tracer/pixels/gradient.h"

namespace purnel {

/// A gradient of two to six stops that spans the samples. None when their colour changes in more than one
/// direction, too little, or in too many or too sudden turns. How well each pixel fits is not looked at.
std::optional<LinearGradient> fit_gradient(const RgbaImage& picture, const PixelSet& samples);

/// Lets the first and the last stretch of a fitted gradient go on until it spans the region, but by no more
/// than `most_pixels` at either end.
void extend_gradient(LinearGradient& gradient, const PixelSet& region, double most_pixels);

}  // namespace purnel
