#pragma once

// `Color` mode's palette, by whichever method the options name, and a first label for every pixel.

#include <algorithm>
#include <cstddef>
#include <vector>

#include "tracer/options.h"
#include "tracer/palette/census.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

inline constexpr std::size_t most_palette_colours = 256;

inline std::size_t wanted_colours(const TraceOptions& options) {
  return std::clamp<std::size_t>(options.colour_count, 2, most_palette_colours);
}

struct Quantisation {
  QuantisedPicture picture;
  /// Accents of the palette that have few pixels and must not be tidied away for that.
  std::vector<Rgb> rare_colours = {};
};

Quantisation quantise_colours(const RgbaImage& picture, const ColourCensus& census,
                              const TraceOptions& options);

}  // namespace purnel
