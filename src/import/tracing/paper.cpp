#include "import/tracing/paper.h"

#include <algorithm>
#include <array>

#include "image/flood.h"
#include "tracer/pixels/colour.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

namespace {

bool has_pixels(const RgbaImage& picture) {
  return picture.pixel_count() > 0 && picture.pixels.size() == picture.pixel_count() * 4;
}

}  // namespace

bool lies_on_white(const RgbaImage& picture) {
  if (!has_pixels(picture)) return false;
  std::size_t all = 0, opaque = 0, white = 0;
  for (const PixelBox& side : grid_of(picture).sides()) {
    grid_of(picture).for_each_in(side, [&](std::size_t pixel) {
      ++all;
      if (!is_opaque(picture, pixel)) return;
      ++opaque;
      white += is_near_white(colour_at(picture, pixel));
    });
  }
  return 2 * opaque >= all && 2 * white >= opaque;
}

std::optional<RgbaImage> without_white_corners(const RgbaImage& picture) {
  if (!has_pixels(picture)) return std::nullopt;
  const std::size_t width = picture.width, last = picture.pixel_count() - 1;
  const std::array corners = {std::size_t{0}, width - 1, last + 1 - width, last};
  auto is_white = [](const RgbaImage& shown, std::size_t pixel) {
    return is_opaque(shown, pixel) && colours_match(colour_at(shown, pixel), paper_white);
  };
  if (!std::ranges::all_of(corners, [&](std::size_t corner) { return is_white(picture, corner); }))
    return std::nullopt;

  RgbaImage badge = copy_of(picture);
  for (std::size_t corner : corners) {
    flood(
        grid_of(badge), corner, [&](std::size_t pixel) { return is_white(badge, pixel); },
        [&](std::size_t pixel) { badge.pixels[4 * pixel + 3] = 0; });
  }
  return badge;
}

}  // namespace purnel
