#pragma once

// How the tracer's stages read a picture and walk over it. Pixel (x, y) has the index y × width + x.

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/parallel.h"
#include "image/rgba_image.h"
#include "platform/large_pages.h"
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

/// The pixels from (x0, y0) up to, but without, column x1 and row y1.
struct PixelBox {
  std::size_t x0 = 0;
  std::size_t y0 = 0;
  std::size_t x1 = 0;
  std::size_t y1 = 0;

  std::size_t area() const { return (x1 - x0) * (y1 - y0); }
  friend bool operator==(const PixelBox&, const PixelBox&) = default;
};

/// The size of a picture, which tells how its pixels lie to each other.
struct PixelGrid {
  std::size_t width = 0;
  std::size_t height = 0;

  /// The pixels at most `reach` columns and rows from (x, y).
  PixelBox window(std::size_t x, std::size_t y, std::size_t reach) const {
    return {x - std::min(x, reach), y - std::min(y, reach), std::min(x + reach + 1, width),
            std::min(y + reach + 1, height)};
  }
  PixelBox window(std::size_t pixel, std::size_t reach) const {
    return window(pixel % width, pixel / width, reach);
  }

  /// The first and last row and column of a grid that has pixels. Each corner is in two of them.
  std::array<PixelBox, 4> sides() const {
    return {
        {{0, 0, width, 1}, {0, height - 1, width, height}, {0, 0, 1, height}, {width - 1, 0, width, height}}};
  }

  /// The pixel so many columns to the right of (x, y) and rows below it, if the picture reaches there.
  std::optional<std::size_t> pixel_beside(std::size_t x, std::size_t y, int right, int down) const {
    // A step over the left or the upper border wraps around to far beyond the other one.
    const std::size_t column = x + right, row = y + down;
    return column < width && row < height ? std::optional(row * width + column) : std::nullopt;
  }

  /// Visits the pixels of a box row by row.
  template <class Visit>
  void for_each_in(PixelBox box, Visit&& visit) const {
    for (std::size_t y = box.y0; y < box.y1; ++y) {
      for (std::size_t pixel = y * width + box.x0, end = y * width + box.x1; pixel < end; ++pixel)
        visit(pixel);
    }
  }

  /// Visits the left, right, upper and lower neighbour, as far as there is one.
  template <class Visit>
  void for_each_neighbour(std::size_t pixel, Visit&& visit) const {
    std::size_t x = pixel % width, y = pixel / width;
    if (x > 0) visit(pixel - 1);
    if (x + 1 < width) visit(pixel + 1);
    if (y > 0) visit(pixel - width);
    if (y + 1 < height) visit(pixel + width);
  }
};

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
