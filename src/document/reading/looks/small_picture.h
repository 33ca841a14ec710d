#pragma once

#include <memory>
#include <string_view>

#include "image/rgba_image.h"

namespace purnel {

/// What a picture shows from afar, in a thousand pixels at most, and from so near that shapes can be told.
struct SmallPicture {
  RgbaImage from_afar;
  RgbaImage near_by;
};

/// By what an `image` element's `href` says. Null when the picture doesn't stand there itself, or can't be
/// read.
std::shared_ptr<const SmallPicture> small_picture(std::string_view address);

}  // namespace purnel
