#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// The boundaries of a mask's regions, as staircases along the sides of its pixels.

namespace purnel {

/// Pixel (x, y) is the square between the corners (x, y) and (x + 1, y + 1); y grows downwards.
struct PixelCorner {
  std::int32_t x = 0;
  std::int32_t y = 0;

  friend bool operator==(const PixelCorner&, const PixelCorner&) = default;
  friend PixelCorner operator+(PixelCorner a, PixelCorner b) { return {a.x + b.x, a.y + b.y}; }
  friend PixelCorner operator-(PixelCorner a, PixelCorner b) { return {a.x - b.x, a.y - b.y}; }
};

/// Walked with the region on the right: clockwise on the screen round its outside, the other way round a
/// hole.
struct PixelRing {
  std::vector<PixelCorner> points;  // where it turns; the first is not repeated
  std::int64_t doubled_area = 0;    // negative for a hole
};

/// Whether a hole has fewer pixels than `speck_area`, and is to be closed.
inline bool is_speck(const PixelRing& hole, std::uint32_t speck_area) {
  return -hole.doubled_area / 2 < speck_area;
}

struct PixelContour {
  PixelRing outer;
  std::vector<PixelRing> holes;
  std::uint64_t pixel_count = 0;
};

/// One contour for each region of non-zero bytes, in the order of their first pixels. Pixels that touch only
/// at a corner are not joined. Empty when the mask isn't `width` × `height` bytes.
std::vector<PixelContour> mask_contours(std::span<const std::uint8_t> mask, std::size_t width,
                                        std::size_t height);

}  // namespace purnel
