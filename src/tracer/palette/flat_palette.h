#pragma once

// Is the picture drawn in a few flat colours, and in how many?

#include <cstddef>
#include <optional>
#include <span>

#include "tracer/palette/bins.h"

namespace purnel {

struct FlatVerdict {
  std::size_t colour_count = 2;  ///< At least 2.
  /// The bins are few, all of weight and clearly apart: each may well be a colour of its own.
  bool exact = false;
};

/// None for a picture that isn't flat. The higher `detail`, 0 to 1, the fewer pixels a colour needs to count.
std::optional<FlatVerdict> analyse_flat_palette(std::span<const ColourBin> bins, double detail);

}  // namespace purnel
