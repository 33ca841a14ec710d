#include "import/tracing/paper.h"

#include <algorithm>
#include <array>
#include <utility>

#include "image/flood.h"
#include "tracer/pixels/colour.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

namespace {

bool has_pixels(const RgbaImage& picture) {
  return picture.pixel_count() > 0 && picture.pixels.size() == picture.pixel_count() * 4;
}

bool has_colour(const RgbaImage& picture, std::size_t pixel, Rgb colour) {
  return is_opaque(picture, pixel) && colours_match(colour_at(picture, pixel), colour);
}

std::array<std::size_t, 4> corners_of(const RgbaImage& picture) {
  const std::size_t width = picture.width, end = picture.pixel_count();
  return {0, width - 1, end - width, end - 1};
}

bool has_corners_of(const RgbaImage& picture, Rgb colour) {
  return std::ranges::all_of(corners_of(picture),
                             [&](std::size_t corner) { return has_colour(picture, corner, colour); });
}

bool is_near_corner(PixelGrid grid, std::size_t x, std::size_t y) {
  auto is_outer = [](std::size_t at, std::size_t side) { return 4 * std::min(at, side - 1 - at) < side; };
  return is_outer(x, grid.width) && is_outer(y, grid.height);
}

/// A disc on a red square leaves the square red, and a drawn frame isn't paper either: that has only small
/// corners, and hardly another pixel has its colour.
bool has_only_corners_of(const RgbaImage& picture, Rgb colour) {
  constexpr double largest_share = 0.05, most_elsewhere = 0.02;
  const PixelGrid grid = grid_of(picture);
  std::size_t in_corners = 0, elsewhere = 0;
  for (std::size_t pixel = 0; pixel < picture.pixel_count(); ++pixel) {
    if (has_colour(picture, pixel, colour))
      ++(is_near_corner(grid, pixel % grid.width, pixel / grid.width) ? in_corners : elsewhere);
  }
  const auto size = static_cast<double>(in_corners);
  return size <= largest_share * static_cast<double>(picture.pixel_count()) &&
         static_cast<double>(elsewhere) <= most_elsewhere * size;
}

void paint(RgbaImage& picture, std::size_t pixel, Rgb colour) {
  std::ranges::copy(std::array{colour.r, colour.g, colour.b}, &picture.pixels[4 * pixel]);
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

std::optional<RgbaImage> with_white_corners(const RgbaImage& picture) {
  if (!has_pixels(picture)) return std::nullopt;
  const Rgb paper = colour_at(picture, 0);
  if (colours_match(paper, paper_white) || !has_corners_of(picture, paper) ||
      !has_only_corners_of(picture, paper))
    return std::nullopt;

  RgbaImage badge = copy_of(picture);
  badge.lossy = picture.lossy;
  const PixelGrid grid = grid_of(picture);
  const RealRgb change = real_rgb(paper_white) - real_rgb(paper);
  for (std::size_t y = 0, pixel = 0; y < grid.height; ++y) {
    for (std::size_t x = 0; x < grid.width; ++x, ++pixel) {
      if (!has_colour(picture, pixel, paper) || !is_near_corner(grid, x, y)) continue;
      paint(badge, pixel, paper_white);
      // The pixels beside it may be mixed from the paper and what lies behind them.
      for (auto [right, down] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
        const auto edge = grid.pixel_beside(x, y, right, down),
                   behind = grid.pixel_beside(x, y, 2 * right, 2 * down);
        if (!behind || has_colour(picture, *edge, paper)) continue;
        const RealRgb mixed = real_rgb(colour_at(picture, *edge));
        const double share = share_along(mixed, real_rgb(colour_at(picture, *behind)), real_rgb(paper));
        paint(badge, *edge, rounded_rgb(mixed + change * std::clamp(share, 0.0, 1.0)));
      }
    }
  }
  return badge;
}

std::optional<RgbaImage> without_white_corners(const RgbaImage& picture) {
  if (!has_pixels(picture) || !has_corners_of(picture, paper_white)) return std::nullopt;
  RgbaImage badge = copy_of(picture);
  for (std::size_t corner : corners_of(picture)) {
    flood(
        grid_of(badge), corner, [&](std::size_t pixel) { return has_colour(badge, pixel, paper_white); },
        [&](std::size_t pixel) { badge.pixels[4 * pixel + 3] = 0; });
  }
  return badge;
}

}  // namespace purnel
