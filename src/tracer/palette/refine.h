#pragma once

// A better palette from a rough one: each colour moves to the mean of the bins to which it looks nearest.

#include <cstddef>
#include <span>
#include <vector>

#include "tracer/palette/bins.h"
#include "tracer/palette/colour_boxes.h"

namespace purnel {

/// Until no colour moves by half a level, twelve times at most.
void refine_palette(std::span<const ColourBin> bins, std::vector<RealRgb>& palette);

/// Four times, and only the first `base_count` colours: the others attract bins but stay what they are.
void refine_base_colours(std::span<const ColourBin> bins, std::vector<RealRgb>& palette,
                         std::size_t base_count);

/// The refined colours of `split_colour_boxes`.
std::vector<RealRgb> box_cut_palette(std::span<const ColourBin> bins, const BoxSplitting& splitting);

}  // namespace purnel
