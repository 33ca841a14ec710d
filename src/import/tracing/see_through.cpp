#include "import/tracing/see_through.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/numbers.h"
#include "tracer/pixels/pixels.h"
#include "tracer/pixels/tally.h"

namespace purnel {

namespace {

bool is_see_through(std::uint8_t alpha) {
  return alpha > 0 && alpha < 255;
}

Rgb on_white(Rgb colour, std::uint8_t alpha) {
  const RealRgb white = real_rgb(paper_white);
  return rounded_rgb(white + (real_rgb(colour) - white) * (alpha / 255.0));
}

/// As white haze does, or a shadow of 10 %: in drawings, these aren't sewn either.
bool hardly_shows(Rgb colour) {
  constexpr int least_contrast = 45;
  return squared_distance(colour, paper_white) < least_contrast * least_contrast;
}

struct AlphaRange {
  std::uint8_t least = 255;
  std::uint8_t most = 0;
};

/// Of the pixel and those `reach` away from it on all sides.
AlphaRange alpha_around(const RgbaImage& picture, std::size_t pixel, int reach) {
  const PixelGrid grid = grid_of(picture);
  const std::size_t x = pixel % grid.width, y = pixel / grid.width;
  AlphaRange range;
  for (int down : {-reach, 0, reach}) {
    for (int right : {-reach, 0, reach}) {
      const auto near = grid.pixel_beside(x, y, right, down);
      if (!near) continue;
      range.least = std::min(range.least, alpha_at(picture, *near));
      range.most = std::max(range.most, alpha_at(picture, *near));
    }
  }
  return range;
}

/// The alpha of each pixel inside an evenly see-through area, and 255 elsewhere. None when most of what is
/// see-through is soft: a broad shadow is even in its middle, too.
std::optional<PixelMask> find_even_areas(const RgbaImage& picture, int reach) {
  constexpr double least_share = 0.4;
  PixelMask areas(picture.pixel_count(), 255);
  const auto counts = tally_pixels(grid_of(picture), 2, [&](std::uint64_t* counters, std::size_t pixel) {
    const std::uint8_t own = alpha_at(picture, pixel);
    if (!is_see_through(own)) return;
    const auto [least, most] = alpha_around(picture, pixel, reach);
    const bool is_edge = least == 0 || most == 255;
    if (is_edge || (own < least_opaque_alpha && hardly_shows(on_white(colour_at(picture, pixel), own))))
      return;
    const bool is_even = least == most;
    ++counters[is_even];
    if (is_even) areas[pixel] = own;
  });
  const auto soft = static_cast<double>(counts[0]), even = static_cast<double>(counts[1]);
  return even > 0 && even >= least_share * (soft + even) ? std::optional(std::move(areas)) : std::nullopt;
}

}  // namespace

void lay_on_white(RgbaImage& picture, double thread) {
  constexpr std::size_t softest_edge = 2;
  // What changes within a thread's width is soft. To look farther than a few pixels would only take time.
  const int reach = std::clamp(to_count<int>(std::round(thread / 2)), 1, 4);
  const std::optional<PixelMask> areas = find_even_areas(picture, reach);
  if (!areas) return;
  const PixelGrid grid = grid_of(picture);
  for_each_pixel(grid, [&](std::size_t pixel) {
    const std::uint8_t own = alpha_at(picture, pixel);
    if (!is_see_through(own)) return;
    std::uint8_t area = (*areas)[pixel];
    if (area == 255) {
      grid.for_each_in(grid.window(pixel, reach + softest_edge),
                       [&](std::size_t near) { area = std::min(area, (*areas)[near]); });
    }
    if (area == 255) return;
    // An edge to the clear sheet has less than the area, and one to something solid has more.
    paint(picture, pixel, on_white(colour_at(picture, pixel), std::max(own, area)));
    picture.pixels[4 * pixel + 3] = static_cast<std::uint8_t>(std::min(255, 255 * own / area));
  });
}

}  // namespace purnel
