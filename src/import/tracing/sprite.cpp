#include "import/tracing/sprite.h"

#include <cstdint>
#include <cstring>
#include <set>

#include "tracer/pixels/pixels.h"

namespace purnel {

namespace {

bool has_few_colours(const RgbaImage& picture) {
  constexpr std::size_t most_colours = 16;
  std::set<std::uint32_t> colours;
  for (std::size_t pixel = 0; pixel < picture.pixel_count() && colours.size() <= most_colours; ++pixel) {
    std::uint32_t colour = 0;
    if (alpha_at(picture, pixel) > 0) std::memcpy(&colour, &picture.pixels[4 * pixel], 4);
    colours.insert(colour);
  }
  return colours.size() <= most_colours;
}

bool is_between(RealRgb colour, RealRgb a, RealRgb b) {
  constexpr double least_contrast = 40, tolerance = 12, least_share = 0.08;
  const double share = share_along(colour, a, b);
  return squared_distance(a, b) > least_contrast * least_contrast && share > least_share &&
         share < 1 - least_share && squared_distance(colour, a + (b - a) * share) < tolerance * tolerance;
}

/// Whether fewer than a tenth of the pixels along edges blend what lies on both sides.
bool has_hard_edges(const RgbaImage& picture) {
  auto colour = [&](std::size_t pixel) { return real_rgb(colour_at(picture, pixel)); };
  const std::size_t width = picture.width, height = picture.height;
  std::size_t blended = 0, at_edges = 0;
  for (std::size_t y = 0, pixel = 0; y < height; ++y) {
    for (std::size_t x = 0; x < width; ++x, ++pixel) {
      auto differs_from = [&](std::size_t other) {
        return std::memcmp(&picture.pixels[4 * pixel], &picture.pixels[4 * other], 4) != 0;
      };
      at_edges +=
          (x + 1 < width && differs_from(pixel + 1)) || (y + 1 < height && differs_from(pixel + width));
      const bool is_see_through = alpha_at(picture, pixel) > 0 && alpha_at(picture, pixel) < 255;
      blended +=
          is_see_through ||
          (x > 0 && x + 1 < width && is_between(colour(pixel), colour(pixel - 1), colour(pixel + 1))) ||
          (y > 0 && y + 1 < height &&
           is_between(colour(pixel), colour(pixel - width), colour(pixel + width)));
    }
  }
  return 10 * blended < at_edges;
}

}  // namespace

std::optional<RgbaImage> enlarged_sprite(const RgbaImage& picture, double pixel_mm) {
  constexpr std::uint32_t factor = 4;
  const bool may_be_one = pixel_mm > 1 && picture.pixels.size() == picture.pixel_count() * 4;
  if (!may_be_one || !has_few_colours(picture) || !has_hard_edges(picture)) return std::nullopt;
  RgbaImage enlarged = RgbaImage::blank(factor * picture.width, factor * picture.height);
  for (std::uint32_t y = 0; y < enlarged.height; ++y) {
    for (std::uint32_t x = 0; x < enlarged.width; ++x)
      std::memcpy(enlarged.at(x, y), picture.at(x / factor, y / factor), 4);
  }
  return enlarged;
}

}  // namespace purnel
