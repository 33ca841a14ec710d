#pragma once

#include <memory>
#include <string_view>

#include "image/rgba_image.h"

namespace purnel {

/// A picture from afar, of a thousand pixels at most, by what an `image` element's `href` says. Null when it
/// doesn't stand there itself, or can't be read.
std::shared_ptr<const RgbaImage> small_picture(std::string_view address);

/// The same picture from so near that shapes can be told.
std::shared_ptr<const RgbaImage> picture_near_by(std::string_view address);

}  // namespace purnel
