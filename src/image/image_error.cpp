/*
 * Makes the errors for unusable pictures, pairing a kind that code can test with a finished
 * message.
 */
#include "image/image_error.h"

#include <fmt/core.h>

namespace purnel {

ImageError ImageError::decode(std::string_view reason) {
  return {Kind::Decode, fmt::format("could not decode image: {}", reason)};
}

ImageError ImageError::empty() {
  return {Kind::Empty, "image is empty"};
}

// The sides are in pixels, the limit in megapixels, printed as given.
ImageError ImageError::too_large(std::uint32_t width, std::uint32_t height, std::uint64_t limit_megapixels) {
  return {Kind::TooLarge, fmt::format("the image is {} × {} pixels, more than Purnel takes ({} megapixels)",
                                      width, height, limit_megapixels)};
}

}  // namespace purnel
