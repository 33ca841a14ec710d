#pragma once

// A picture's colours summed up in at most 32,768 bins, so that making a palette never looks at pixels.

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "tracer/pixels/colour.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

inline constexpr std::size_t colour_key_count = 32 * 32 * 32;

/// Spreads the 32 steps of each channel over the range that the picture uses: a pale picture gets finer bins.
struct BinKeyScale {
  std::array<std::uint8_t, 3> offset{};
  std::array<std::uint8_t, 3> shift{};
};

/// From the opaque pixels.
BinKeyScale bin_key_scale(const RgbaImage& picture);

inline std::size_t colour_key(Rgb colour, const BinKeyScale& scale) {
  auto step = [&](int level, std::size_t channel) -> std::size_t {
    return std::min(31, std::max(level - scale.offset[channel], 0) >> scale.shift[channel]);
  };
  return step(colour.r, 0) << 10 | step(colour.g, 1) << 5 | step(colour.b, 2);
}

struct ColourBin {
  std::size_t key = 0;
  RealRgb mean;
  double weight = 0;  ///< How many pixels it has.
};

/// The bins that have opaque pixels, by rising key.
std::vector<ColourBin> colour_bins(const RgbaImage& picture, const BinKeyScale& scale);

/// The same of the pixels in a mask only.
std::vector<ColourBin> colour_bins(const RgbaImage& picture, const BinKeyScale& scale,
                                   const PixelMask& members);

double total_weight(std::span<const ColourBin> bins);

/// Finds the mean colour of some bins' pixels.
struct ColourSum {
  RealRgb sum;
  double weight = 0;

  void add(const ColourBin& bin) {
    sum += bin.mean * bin.weight;
    weight += bin.weight;
  }
  RealRgb mean() const { return sum / weight; }
};

}  // namespace purnel
