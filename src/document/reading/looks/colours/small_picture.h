#pragma once

#include <memory>
#include <string_view>

#include "image/image_size.h"
#include "image/rgba_image.h"

namespace purnel {

struct SmallPicture {
  RgbaImage pixels;
  ImageSize true_size;  // whose proportions it has only nearly
};

/// A picture from afar, of a thousand pixels at most, by what an `image` element's `href` says. Null when it
/// doesn't stand there itself, or can't be read.
std::shared_ptr<const SmallPicture> small_picture(std::string_view address);

/// The same picture from so near that shapes can be told.
std::shared_ptr<const SmallPicture> picture_near_by(std::string_view address);

}  // namespace purnel
