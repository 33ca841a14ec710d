#pragma once

#include <cstdint>

namespace purnel {

/// How many pixels wide and high a picture is.
struct ImageSize {
  std::uint32_t width = 0;
  std::uint32_t height = 0;

  std::uint64_t pixel_count() const { return std::uint64_t{width} * height; }
  bool operator==(const ImageSize&) const = default;
};

}  // namespace purnel
