#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/parallel.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

/// Counts something over a picture on all cores: `count(counters, rows)` adds what it finds in some whole
/// rows to `size` counters. They are whole numbers, so the totals don't depend on how the rows were shared
/// out.
template <class Count>
std::vector<std::uint64_t> tally(PixelGrid grid, std::size_t size, Count&& count) {
  // A share must be worth the clearing and adding up of its own counters.
  const std::size_t shares = std::min(thread_count(), 1 + grid.width * grid.height / (65'536 + 2 * size));
  std::vector<std::vector<std::uint64_t>> counters = parallel_map(shares, [&](std::size_t share) {
    std::vector<std::uint64_t> own(size);
    count(own.data(),
          PixelBox{0, grid.height * share / shares, grid.width, grid.height * (share + 1) / shares});
    return own;
  });
  for (std::size_t share = 1; share < shares; ++share) {
    for (std::size_t i = 0; i < size; ++i) counters[0][i] += counters[share][i];
  }
  return std::move(counters[0]);
}

/// The same, with `count(counters, pixel)` for every pixel.
template <class Count>
std::vector<std::uint64_t> tally_pixels(PixelGrid grid, std::size_t size, Count&& count) {
  return tally(grid, size, [&](std::uint64_t* counters, const PixelBox& rows) {
    grid.for_each_in(rows, [&](std::size_t pixel) { count(counters, pixel); });
  });
}

}  // namespace purnel
