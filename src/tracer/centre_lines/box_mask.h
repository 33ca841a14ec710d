#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/rasters/raster.h"

// A group of a picture's pixels, cut out to be worked on by itself.

namespace purnel {

/// Pixels of one row, by their indices: from `first` up to, but without, `end`.
struct PixelStretch {
  std::size_t first = 0;
  std::size_t end = 0;
};

/// A cell for each pixel of the box around some members, and an empty border of one cell. Places are the
/// picture's, so the origin may be −1.
using BoxMask = Raster;

/// There must be a member.
BoxMask box_mask(std::span<const PixelStretch> members, std::size_t picture_width);

/// The pixel of a cell that isn't on the border.
std::size_t pixel_of_cell(const BoxMask& mask, std::size_t cell, std::size_t picture_width);

/// The cell of a pixel in the box.
std::size_t cell_of_pixel(const BoxMask& mask, std::size_t pixel, std::size_t picture_width);

}  // namespace purnel
