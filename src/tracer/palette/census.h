#pragma once

#include <vector>

#include "tracer/edges/core_mask.h"
#include "tracer/palette/bins.h"

namespace purnel {

/// All that `Color` mode needs to know of a picture's colours, whatever the options are.
struct ColourCensus {
  explicit ColourCensus(const RgbaImage& picture);

  /// The bins that a palette is made from: those of the core pixels, when there are enough of them.
  const std::vector<ColourBin>& palette_bins() const;

  EdgeMasks masks;
  BinKeyScale scale;
  std::vector<ColourBin> opaque_bins;
  std::vector<ColourBin> solid_bins;
  /// Of `masks.solid_core`.
  std::vector<ColourBin> core_bins;
};

}  // namespace purnel
