#pragma once

#include <cstddef>
#include <vector>

#include "image/pixel_grid.h"

// Which pixels, or cells of any grid, hang together with this one?

namespace purnel {

/// Where two pixels must meet to hang together.
enum class Touching : bool { AtSides, AtCornersToo };

/// Calls `take(first, end)` for each stretch of a row that can be reached from `seed` over neighbours for
/// which `is_open(pixel)` holds, the seed included. Taking a stretch must close its pixels.
template <class IsOpen, class Take>
void flood_stretches(PixelGrid grid, std::size_t seed, Touching touching, IsOpen&& is_open, Take&& take) {
  if (!is_open(seed)) return;
  std::vector<std::size_t> waiting = {seed};
  auto note_stretches = [&](std::size_t first, std::size_t end) {
    bool in_stretch = false;
    for (std::size_t pixel = first; pixel < end; ++pixel) {
      bool open = is_open(pixel);
      if (open && !in_stretch) waiting.push_back(pixel);
      in_stretch = open;
    }
  };
  while (!waiting.empty()) {
    std::size_t first = waiting.back(), end = first + 1;
    waiting.pop_back();
    if (!is_open(first)) continue;
    const std::size_t y = first / grid.width, row = y * grid.width;
    while (first > row && is_open(first - 1)) --first;
    while (end < row + grid.width && is_open(end)) ++end;
    take(first, end);
    if (touching == Touching::AtCornersToo) {
      first -= first > row;
      end += end < row + grid.width;
    }
    if (y > 0) note_stretches(first - grid.width, end - grid.width);
    if (y + 1 < grid.height) note_stretches(first + grid.width, end + grid.width);
  }
}

/// The same over left, right, upper and lower neighbours, with one call of `take(pixel)` for each pixel.
template <class IsOpen, class Take>
void flood(PixelGrid grid, std::size_t seed, IsOpen&& is_open, Take&& take) {
  flood_stretches(grid, seed, Touching::AtSides, is_open, [&](std::size_t first, std::size_t end) {
    for (std::size_t pixel = first; pixel < end; ++pixel) take(pixel);
  });
}

}  // namespace purnel
