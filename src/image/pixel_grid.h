#pragma once

// How do the pixels of a picture, or the cells of any grid, lie to each other? Pixel (x, y) has the index y ×
// width + x.

#include <algorithm>
#include <array>
#include <cstddef>
#include <optional>

namespace purnel {

/// The pixels from (x0, y0) up to, but without, column x1 and row y1.
struct PixelBox {
  std::size_t x0 = 0;
  std::size_t y0 = 0;
  std::size_t x1 = 0;
  std::size_t y1 = 0;

  std::size_t area() const { return (x1 - x0) * (y1 - y0); }
  friend bool operator==(const PixelBox&, const PixelBox&) = default;
};

/// The size of a picture, which tells how its pixels lie to each other.
struct PixelGrid {
  std::size_t width = 0;
  std::size_t height = 0;

  /// The pixels at most `reach` columns and rows from (x, y).
  PixelBox window(std::size_t x, std::size_t y, std::size_t reach) const {
    return {x - std::min(x, reach), y - std::min(y, reach), std::min(x + reach + 1, width),
            std::min(y + reach + 1, height)};
  }
  PixelBox window(std::size_t pixel, std::size_t reach) const {
    return window(pixel % width, pixel / width, reach);
  }

  /// The first and last row and column of a grid that has pixels, or of what lies so far inside it. Each
  /// corner is in two of them.
  std::array<PixelBox, 4> sides(std::size_t inset = 0) const {
    const std::size_t right = width - inset, bottom = height - inset;
    return {{{inset, inset, right, inset + 1},
             {inset, bottom - 1, right, bottom},
             {inset, inset, inset + 1, bottom},
             {right - 1, inset, right, bottom}}};
  }

  /// The pixel so many columns to the right of (x, y) and rows below it, if the picture reaches there.
  std::optional<std::size_t> pixel_beside(std::size_t x, std::size_t y, int right, int down) const {
    // A step over the left or the upper border wraps around to far beyond the other one.
    const std::size_t column = x + right, row = y + down;
    return column < width && row < height ? std::optional(row * width + column) : std::nullopt;
  }

  /// Visits the pixels of a box row by row.
  template <class Visit>
  void for_each_in(PixelBox box, Visit&& visit) const {
    for (std::size_t y = box.y0; y < box.y1; ++y) {
      for (std::size_t pixel = y * width + box.x0, end = y * width + box.x1; pixel < end; ++pixel)
        visit(pixel);
    }
  }

  /// Visits the left, right, upper and lower neighbour, as far as there is one.
  template <class Visit>
  void for_each_neighbour(std::size_t pixel, Visit&& visit) const {
    std::size_t x = pixel % width, y = pixel / width;
    if (x > 0) visit(pixel - 1);
    if (x + 1 < width) visit(pixel + 1);
    if (y > 0) visit(pixel - width);
    if (y + 1 < height) visit(pixel + width);
  }
};

}  // namespace purnel
