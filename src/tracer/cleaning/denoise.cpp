/*
 * Smooths a picture in rounds of two passes: the first averages each pixel with its left and right
 * neighbours into a second picture, the next averages that one's pixels with those above and below
 * back into the first. Weights come from a table indexed by squared colour distance, which is
 * filled once per call. A pass reads one picture and writes the other, so no row sees another
 * row's new values and the order of the bands doesn't matter.
 */
#include "tracer/cleaning/denoise.h"

#include <cstring>
#include <vector>

#include "tracer/pixels/pixels.h"

namespace purnel {
namespace {

constexpr int rounds = 3;
/// A neighbour at this distance in red, green and blue weighs a quarter.
constexpr double likeness_scale = 20;

/// A neighbour's weight by the square of its distance.
std::vector<double> similarity_weights() {
  // The largest squared distance between two 8-bit colours is 3 * 255 * 255; one more entry makes
  // that a valid index.
  std::vector<double> weights(3 * 255 * 255 + 1);
  for (std::size_t squared = 0; squared < weights.size(); ++squared) {
    // At distance 20 the square is 400, the falloff 2 and the weight 1/4; at distance 40 they are
    // 1600, 5 and 1/25.
    const double falloff = 1 + static_cast<double>(squared) / (likeness_scale * likeness_scale);
    weights[squared] = 1 / (falloff * falloff);
  }
  return weights;
}

/// A pixel is given by its four bytes. One that stands in for a neighbour beyond the border weighs nothing.
constexpr std::uint8_t beyond_border[4] = {};

inline void denoise_pixel(const std::uint8_t* before, const std::uint8_t* own, const std::uint8_t* behind,
                          const double* weights, std::uint8_t* result) {
  // Copying all four bytes first carries alpha over and lets the early returns leave the pixel as
  // it was.
  std::memcpy(result, own, 4);
  if (own[3] < least_opaque_alpha) return;
  // A shortcut for flat areas: the mean of three equal colours is that colour.
  if (std::memcmp(before, own, 4) == 0 && std::memcmp(behind, own, 4) == 0) return;
  const Rgb colour = {own[0], own[1], own[2]};
  RealRgb sum = real_rgb(colour);
  // The pixel itself weighs 1, so the division below never meets a zero total.
  double total = 1;
  for (const std::uint8_t* neighbour : {before, behind}) {
    if (neighbour[3] < least_opaque_alpha) continue;
    const Rgb other = {neighbour[0], neighbour[1], neighbour[2]};
    const double weight = weights[squared_distance(colour, other)];
    sum += real_rgb(other) * weight;
    total += weight;
  }
  const RealRgb mean = sum / total;
  // The cast truncates, so adding a half rounds to the nearest level.
  result[0] = static_cast<std::uint8_t>(mean.r + 0.5);
  result[1] = static_cast<std::uint8_t>(mean.g + 0.5);
  result[2] = static_cast<std::uint8_t>(mean.b + 0.5);
}

enum class Sweep { Horizontal, Vertical };

void denoise_line(const RgbaImage& from, Sweep sweep, const double* weights, std::size_t y, RgbaImage& to) {
  const std::size_t width = from.width;
  const bool horizontal = sweep == Sweep::Horizontal, has_above = y > 0, has_below = y + 1 < from.height;
  // In bytes: the next pixel of the row, or the same column one row on.
  const std::size_t step = horizontal ? 4 : 4 * width;
  const std::uint8_t* own = from.at(0, y);
  std::uint8_t* result = to.at(0, y);
  for (std::size_t x = 0; x < width; ++x, own += 4, result += 4) {
    const bool has_before = horizontal ? x > 0 : has_above,
               has_behind = horizontal ? x + 1 < width : has_below;
    denoise_pixel(has_before ? own - step : beyond_border, own, has_behind ? own + step : beyond_border,
                  weights, result);
  }
}

void denoise_sweep(const RgbaImage& from, Sweep sweep, const std::vector<double>& weights, RgbaImage& to) {
  for_each_band(grid_of(from), [&](const PixelBox& band) {
    for (std::size_t y = band.y0; y < band.y1; ++y) denoise_line(from, sweep, weights.data(), y, to);
  });
}

}  // namespace

RgbaImage denoise_picture(RgbaImage picture) {
  const std::vector<double> weights = similarity_weights();
  RgbaImage between = RgbaImage::blank(picture.width, picture.height);
  for (int round = 0; round < rounds; ++round) {
    denoise_sweep(picture, Sweep::Horizontal, weights, between);
    // Ends the round with the result back in `picture`, where the next round and the return expect
    // it.
    denoise_sweep(between, Sweep::Vertical, weights, picture);
  }
  return picture;
}

}  // namespace purnel
