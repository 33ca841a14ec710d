#include "import/tracing/sprite.h"

#include <cstdint>
#include <cstring>
#include <set>

#include "tracer/pixels/colour.h"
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

constexpr double least_contrast = 40;

/// Whether the pixel is see-through, or a mix of the two on opposite sides of it.
bool is_blend(const RgbaImage& picture, std::size_t x, std::size_t y) {
  constexpr double tolerance = 12, least_share = 0.08;
  const std::size_t pixel = y * picture.width + x;
  auto lies_between = [&](std::size_t before, std::size_t behind) {
    const RealRgb own = real_rgb(colour_at(picture, pixel)), from = real_rgb(colour_at(picture, before)),
                  to = real_rgb(colour_at(picture, behind));
    const double share = share_along(own, from, to);
    return squared_distance(from, to) > least_contrast * least_contrast && share > least_share &&
           share < 1 - least_share &&
           squared_distance(own, from + (to - from) * share) < tolerance * tolerance;
  };
  const std::uint8_t alpha = alpha_at(picture, pixel);
  return (alpha > 0 && alpha < 255) ||
         (x > 0 && x + 1 < picture.width && lies_between(pixel - 1, pixel + 1)) ||
         (y > 0 && y + 1 < picture.height && lies_between(pixel - picture.width, pixel + picture.width));
}

/// How many of the pixel's corners stick out into an area of quite another colour.
std::size_t count_steps(const RgbaImage& picture, std::size_t x, std::size_t y) {
  const PixelGrid grid = grid_of(picture);
  const std::size_t pixel = y * grid.width + x;
  auto paint = [&](std::size_t at) {
    return alpha_at(picture, at) > 0 ? std::optional(colour_at(picture, at)) : std::nullopt;
  };
  auto is_step = [&](int right, int down) {
    const auto across = grid.pixel_beside(x, y, right, down);
    if (!across) return false;
    const std::optional<Rgb> own = paint(pixel), other = paint(*across);
    return paint(*grid.pixel_beside(x, y, right, 0)) == other &&
           paint(*grid.pixel_beside(x, y, 0, down)) == other &&
           (own && other ? squared_distance(*own, *other) > least_contrast * least_contrast : own != other);
  };
  return std::size_t{is_step(1, 1)} + is_step(1, -1) + is_step(-1, 1) + is_step(-1, -1);
}

/// A smooth edge is blended all along. A hard one goes in steps, though a colour that is drawn there may lie
/// between those of its neighbours here and there.
bool has_hard_edges(const RgbaImage& picture) {
  std::size_t blends = 0, steps = 0;
  for (std::size_t y = 0; y < picture.height; ++y) {
    for (std::size_t x = 0; x < picture.width; ++x) {
      if (is_blend(picture, x, y)) {
        ++blends;
      } else {
        steps += count_steps(picture, x, y);
      }
    }
  }
  return steps > blends;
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
