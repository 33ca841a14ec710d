#pragma once

#include "image/rgba_image.h"

namespace purnel {

/// Smoothing helps a photo or a noisy scan, but would blur a flat logo. Decides by how well a few flat
/// colours explain the picture.
bool needs_denoising(const RgbaImage& picture);

}  // namespace purnel
