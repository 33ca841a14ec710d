#pragma once

#include <utility>

#include "base/huge_pages.h"
#include "image/image_size.h"
#include "image/rgba_image.h"

namespace purnel {

/// A picture whose rows arrive from the top. Memory is touched only as they come: it is written while it is
/// in the cache, and a short file that claims a huge picture costs next to nothing.
class GrowingImage {
 public:
  explicit GrowingImage(ImageSize size)
      : image_{room_for_pixels<std::uint8_t>(size.pixel_count() * 4), size.width, size.height} {}

  /// Row `y`; it and the rows above it that weren't asked for before are transparent black.
  std::uint8_t* row(std::size_t y) {
    const std::size_t end = (y + 1) * image_.width * 4;
    if (image_.pixels.size() < end) image_.pixels.resize(end);
    return image_.at(0, y);
  }

  RgbaImage finish() && {
    image_.pixels.resize(image_.pixel_count() * 4);
    return std::move(image_);
  }

 private:
  RgbaImage image_;
};

}  // namespace purnel
