/*
 * Cuts pixels, given as stretches of rows, out of a picture into a small mask, and converts
 * indices between the two. Both conversions count from the pixel of cell (1, 1), so they undo each
 * other if the picture width stays the same.
 */
#include "tracer/centre_lines/box_mask.h"

#include <algorithm>
#include <limits>

#include "base/numbers.h"

namespace purnel {
namespace {

/// The index of the pixel of cell (1, 1).
std::size_t first_inner_pixel(const BoxMask& mask, std::size_t picture_width) {
  // The 1 is added before the conversion, since an origin of −1 has no unsigned value.
  return to_count<std::size_t>(mask.origin.y + 1) * picture_width + to_count<std::size_t>(mask.origin.x + 1);
}

}  // namespace

BoxMask box_mask(std::span<const PixelStretch> members, std::size_t picture_width) {
  std::size_t left = std::numeric_limits<std::size_t>::max(), top = left, right = 0, bottom = 0;
  for (auto [first, end] : members) {
    const std::size_t x = first % picture_width, y = first / picture_width;
    left = std::min(left, x);
    right = std::max(right, x + (end - first));
    top = std::min(top, y);
    bottom = std::max(bottom, y + 1);
  }
  BoxMask mask({static_cast<double>(left) - 1, static_cast<double>(top) - 1}, 1, right - left + 2,
               bottom - top + 2);
  for (auto [first, end] : members)
    std::fill_n(&mask.cells.at(cell_of_pixel(mask, first, picture_width)), end - first, 1);
  return mask;
}

// In a picture 10 wide, pixels 23 to 25 give origin (2, 1) and 5 columns; cell 7 is then row 1,
// column 2: pixel 23 + 0 + 1 = 24.
std::size_t pixel_of_cell(const BoxMask& mask, std::size_t cell, std::size_t picture_width) {
  return first_inner_pixel(mask, picture_width) + (cell / mask.columns - 1) * picture_width +
         cell % mask.columns - 1;
}

std::size_t cell_of_pixel(const BoxMask& mask, std::size_t pixel, std::size_t picture_width) {
  const std::size_t offset = pixel - first_inner_pixel(mask, picture_width);
  return (offset / picture_width + 1) * mask.columns + offset % picture_width + 1;
}

}  // namespace purnel
