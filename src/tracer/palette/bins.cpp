/*
 * Sums up pixels by colour key in one flat array of counters, then turns each key that occurs into
 * a bin with a mean and a weight. The scale comes first, from the levels that opaque pixels use;
 * bins can be compared by key only if they were made with the same scale.
 */
#include "tracer/palette/bins.h"

#include "tracer/pixels/tally.h"

namespace purnel {
namespace {

/// Each key has four counters: its pixels, and the sums of their red, green and blue.
std::vector<ColourBin> bins_from_accumulators(const std::vector<std::uint64_t>& counters) {
  std::vector<ColourBin> bins;
  for (std::size_t key = 0; key < colour_key_count; ++key) {
    auto counter = [&](std::size_t i) { return static_cast<double>(counters[4 * key + i]); };
    // Keys without pixels are left out, which also avoids a division by zero.
    if (counter(0) > 0)
      bins.push_back({key, RealRgb{counter(1), counter(2), counter(3)} / counter(0), counter(0)});
  }
  return bins;
}

template <class Counts>
std::vector<ColourBin> bins_where(const RgbaImage& picture, BinKeyScale scale, Counts counts) {
  auto add = [&, scale](std::uint64_t* counters, std::size_t pixel) {
    if (!counts(pixel)) return;
    const Rgb colour = colour_at(picture, pixel);
    std::uint64_t* bin = counters + 4 * colour_key(colour, scale);
    bin[0] += 1;
    bin[1] += colour.r;
    bin[2] += colour.g;
    bin[3] += colour.b;
  };
  return bins_from_accumulators(tally_pixels(grid_of(picture), 4 * colour_key_count, add));
}

}  // namespace

BinKeyScale bin_key_scale(const RgbaImage& picture) {
  const std::vector<std::uint64_t> occurs =
      tally_pixels(grid_of(picture), 3 * 256, [&](std::uint64_t* levels, std::size_t pixel) {
        if (!is_opaque(picture, pixel)) return;
        const Rgb colour = colour_at(picture, pixel);
        // These are flags, not counts: below, it only matters whether a level is zero.
        levels[colour.r] = levels[256 + colour.g] = levels[512 + colour.b] = 1;
      });
  BinKeyScale scale;
  for (std::size_t channel = 0; channel < 3; ++channel) {
    const std::uint64_t* levels = &occurs[256 * channel];
    // Levels 40 to 103 give offset 40 and shift 1, since 63 >> 1 = 31 is the last of the 32 steps.
    // Without opaque pixels both ends stop at 0, and so do offset and shift.
    int lowest = 0, highest = 255;
    while (highest > 0 && !levels[highest]) --highest;
    while (lowest < highest && !levels[lowest]) ++lowest;
    scale.offset[channel] = static_cast<std::uint8_t>(lowest);
    while ((highest - lowest) >> scale.shift[channel] >= 32) ++scale.shift[channel];
  }
  return scale;
}

std::vector<ColourBin> colour_bins(const RgbaImage& picture, const BinKeyScale& scale) {
  return bins_where(picture, scale, [&](std::size_t pixel) { return is_opaque(picture, pixel); });
}

std::vector<ColourBin> colour_bins(const RgbaImage& picture, const BinKeyScale& scale,
                                   const PixelMask& members) {
  // The mask alone decides here; opacity isn't tested.
  return bins_where(picture, scale, [&](std::size_t pixel) { return members[pixel]; });
}

double total_weight(std::span<const ColourBin> bins) {
  double total = 0;
  for (const ColourBin& bin : bins) total += bin.weight;
  return total;
}

}  // namespace purnel
