#pragma once

// Has the picture been through JPEG, and where do its blocks lie? Compression leaves faint steps between
// blocks of 8 × 8 pixels; after cropping they may begin anywhere.

#include <cstddef>
#include <optional>

#include "image/rgba_image.h"

namespace purnel {

inline constexpr std::size_t block_side = 8;

struct BlockGrid {
  /// The first column and the first row at which a block begins, 0 to 7.
  std::size_t column_phase = 0;
  std::size_t row_phase = 0;
  /// In levels of luma: how much the steps at the seams exceed the others, on the axis where it is less.
  double excess = 0;
};

/// None for a picture with a side under 32 pixels, and for one that is itself drawn in blocks.
std::optional<BlockGrid> find_block_grid(const RgbaImage& picture);

}  // namespace purnel
