#include "image/image_error.h"

#include <fmt/core.h>

namespace purnel {

namespace {

/// What the picture side of the program calls itself.
constexpr std::string_view picture_tool_name = "Dazaz Uzuze";

}  // namespace

ImageError ImageError::decode(std::string_view reason) {
  return {Kind::Decode, fmt::format("could not decode image: {}", reason)};
}

ImageError ImageError::empty() {
  return {Kind::Empty, "image is empty"};
}

ImageError ImageError::too_large(std::uint32_t width, std::uint32_t height, std::uint64_t limit_megapixels) {
  return {Kind::TooLarge, fmt::format("the image is {} × {} pixels, more than {} takes ({} megapixels)",
                                      width, height, picture_tool_name, limit_megapixels)};
}

}  // namespace purnel
