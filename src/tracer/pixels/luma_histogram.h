#pragma once

#include <array>
#include <numeric>
#include <optional>

#include "tracer/pixels/tally.h"

namespace purnel {

/// How many pixels have each luma.
struct LumaHistogram {
  std::array<double, 256> pixels{};

  /// Of the pixels for which `counts(pixel)` holds.
  template <class Counts>
  static LumaHistogram of(const RgbaImage& picture, Counts counts) {
    const auto counters = tally_pixels(grid_of(picture), 256, [&](std::uint64_t* levels, std::size_t pixel) {
      if (counts(pixel)) ++levels[luma(colour_at(picture, pixel))];
    });
    LumaHistogram histogram;
    for (std::size_t level = 0; level < 256; ++level)
      histogram.pixels[level] = static_cast<double>(counters[level]);
    return histogram;
  }

  double total() const { return std::accumulate(pixels.begin(), pixels.end(), 0.0); }

  /// The lowest luma up to which there are `count` pixels; none in an empty histogram.
  std::optional<int> level_reaching(double count) const {
    double so_far = 0;
    for (int level = 0; level < 256; ++level) {
      so_far += pixels[level];
      if (so_far > 0 && so_far >= count) return level;
    }
    return std::nullopt;
  }
};

}  // namespace purnel
