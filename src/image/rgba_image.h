#pragma once

#include <cstddef>
#include <cstdint>

#include "base/bytes.h"
#include "base/huge_pages.h"

namespace purnel {

/// A picture as pixels: what tracing and photo rows start from.
///
/// Four bytes a pixel (red, green, blue, alpha), rows from the top, pixels from the left, no padding. Alpha
/// is straight: the colour is not multiplied by it, and 255 is opaque.
struct RgbaImage {
  Bytes pixels;
  std::uint32_t width = 0;
  std::uint32_t height = 0;
  bool lossy = false;  // its file format leaves noise beside edges, as JPEG does

  /// Every pixel transparent black.
  static RgbaImage blank(std::uint32_t width, std::uint32_t height) {
    return {zeroed_pixels<std::uint8_t>(std::size_t{width} * height * 4), width, height};
  }

  std::size_t pixel_count() const { return std::size_t{width} * height; }

  /// The four bytes of a pixel; those to its right follow.
  std::uint8_t* at(std::size_t x, std::size_t y) { return pixels.data() + (y * width + x) * 4; }
  const std::uint8_t* at(std::size_t x, std::size_t y) const { return pixels.data() + (y * width + x) * 4; }

  bool operator==(const RgbaImage&) const = default;
};

}  // namespace purnel
