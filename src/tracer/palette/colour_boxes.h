#pragma once

// A first palette: the bins are cut into boxes, always where a cut along red, green or blue takes away the
// most variance, and each box gives its mean colour.

#include <cstddef>
#include <span>
#include <vector>

#include "tracer/palette/bins.h"

namespace purnel {

struct BoxSplitting {
  std::size_t most_boxes = 0;
  /// A box whose colours span no more than this in every channel stays whole.
  double threshold = 0;
  /// Above 0: a cut between two dark greys is worth less when they are nearer than this in Oklab, since the
  /// eye hardly tells them apart.
  double dark_grey_divisor = 0;
  /// While there are fewer boxes than this, `threshold` keeps none whole.
  std::size_t least_boxes = 0;
};

struct BoxColour {
  RealRgb mean;
  double weight = 0;
  double peak = 0;  ///< The weight of its heaviest bin.
};

/// No bins give one white box without weight.
std::vector<BoxColour> split_colour_boxes(std::span<const ColourBin> bins, const BoxSplitting& splitting);

std::vector<RealRgb> mean_colours(std::span<const BoxColour> boxes);

}  // namespace purnel
