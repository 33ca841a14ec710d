#pragma once

#include <array>
#include <cstddef>

#include "base/large_list.h"
#include "image/load_image.h"

namespace purnel {

/// Red, green and blue from 0 to 1.
using PhotoColour = std::array<float, 3>;

/// A picture as it looks lying on white, row by row from the top.
struct ColourGrid {
  LargeList<PhotoColour> rgb;
  LargeList<float> alpha;  // how opaque it was, from 0 to 1
  std::size_t width = 0;
  std::size_t height = 0;
};

/// Each cell is the mean of the pixels that fall into it. The grid is no larger than the picture either way.
ColourGrid colours_over_white(PictureStrips picture, std::size_t width, std::size_t height);

/// Means as above; where the new grid is the larger one either way, each cell takes one pixel.
ColourGrid resampled(const ColourGrid& grid, std::size_t width, std::size_t height);

}  // namespace purnel
