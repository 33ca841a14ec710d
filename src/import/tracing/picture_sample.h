#pragma once

#include <cstddef>
#include <span>

#include "geom/point.h"
#include "image/rgba_image.h"
#include "params/colour.h"

namespace purnel {

/// What the picture shows inside a shape, from at most some 4,000 of its pixels.
struct PictureSample {
  std::size_t opaque = 0;
  std::size_t transparent = 0;
  /// Of the opaque ones, when there are any.
  Rgb mean;

  bool is_mostly_transparent() const { return transparent > opaque; }
};

/// `rings` in 0.1 mm, of which a pixel has `scale`.
PictureSample sample_picture(const RgbaImage& picture, std::span<const Ring> rings, double scale);

}  // namespace purnel
