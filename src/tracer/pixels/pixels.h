#pragma once

// How the tracer's stages read a picture and walk over it.

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/huge_pages.h"
#include "base/parallel.h"
#include "image/pixel_grid.h"
#include "image/rgba_image.h"
#include "tracer/pixels/colour.h"

namespace purnel {

/// A byte for each pixel: 1 where something holds, else 0.
using PixelMask = std::vector<std::uint8_t>;

/// Faster than a plain copy, whose memory comes in small pages.
inline RgbaImage copy_of(const RgbaImage& picture) {
  RgbaImage copy = {room_for_pixels<std::uint8_t>(picture.pixels.size()), picture.width, picture.height};
  copy.pixels.assign(picture.pixels.begin(), picture.pixels.end());
  return copy;
}

inline PixelMask empty_mask(const RgbaImage& picture) {
  return zeroed_pixels<std::uint8_t>(picture.pixel_count());
}

inline Rgb colour_at(const RgbaImage& picture, std::size_t pixel) {
  const std::uint8_t* bytes = &picture.pixels[4 * pixel];
  return {bytes[0], bytes[1], bytes[2]};
}

/// Its alpha stays.
inline void paint(RgbaImage& picture, std::size_t pixel, Rgb colour) {
  std::ranges::copy(std::array{colour.r, colour.g, colour.b}, &picture.pixels[4 * pixel]);
}

/// How a stage sees the pixels: the grey modes go by luma alone.
enum class Seen : bool { InColour, InGrey };

inline Rgb colour_at(const RgbaImage& picture, std::size_t pixel, Seen seen) {
  return seen == Seen::InGrey ? grey_of(colour_at(picture, pixel)) : colour_at(picture, pixel);
}

inline std::uint8_t alpha_at(const RgbaImage& picture, std::size_t pixel) {
  return picture.pixels[4 * pixel + 3];
}

/// From this alpha on a pixel belongs to the picture rather than to the empty sheet.
inline constexpr std::uint8_t least_opaque_alpha = 128;

inline bool is_opaque(const RgbaImage& picture, std::size_t pixel) {
  return alpha_at(picture, pixel) >= least_opaque_alpha;
}

inline PixelGrid grid_of(const RgbaImage& picture) {
  return {picture.width, picture.height};
}

/// Cuts the grid into bands of whole rows and runs `job(band)` for each, on all cores. A band has about
/// 65,536 pixels, so that a small picture isn't split into many tiny jobs.
template <class Job>
void for_each_band(PixelGrid grid, Job&& job) {
  if (grid.width == 0) return;
  const std::size_t rows = std::max<std::size_t>(1, 65'536 / grid.width);
  parallel_for((grid.height + rows - 1) / rows, [&](std::size_t band) {
    job(PixelBox{0, band * rows, grid.width, std::min((band + 1) * rows, grid.height)});
  });
}

/// Runs `job(x, y)` for every pixel, on all cores.
template <class Job>
void for_each_place(PixelGrid grid, Job&& job) {
  for_each_band(grid, [&](const PixelBox& band) {
    for (std::size_t y = band.y0; y < band.y1; ++y) {
      for (std::size_t x = 0; x < grid.width; ++x) job(x, y);
    }
  });
}

/// Runs `job(pixel)` for every pixel, on all cores.
template <class Job>
void for_each_pixel(PixelGrid grid, Job&& job) {
  for_each_band(grid, [&](const PixelBox& band) { grid.for_each_in(band, job); });
}

}  // namespace purnel
