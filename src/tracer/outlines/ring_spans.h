#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "tracer/outlines/mask_contours.h"

// Which pixels lie inside rings of pixel corners?

namespace purnel {

struct VerticalEdge {
  std::int32_t x = 0;
  std::int32_t low_y = 0;
  std::int32_t high_y = 0;
};

std::vector<VerticalEdge> ring_vertical_edges(std::span<const PixelCorner> ring);

/// Those of the outer ring, then those of each hole.
std::vector<VerticalEdge> contour_vertical_edges(const PixelContour& contour);

/// The pixels of row `y` from `start` up to, but without, `end`.
struct PixelSpan {
  std::int32_t y = 0;
  std::int32_t start = 0;
  std::int32_t end = 0;

  std::size_t width() const { return static_cast<std::size_t>(end - start); }
  std::size_t first_pixel(std::size_t picture_width) const {
    return static_cast<std::size_t>(y) * picture_width + static_cast<std::size_t>(start);
  }
  /// Its entries in a list that has one for each pixel of the picture.
  template <class Map>
  auto of(Map& map, std::size_t picture_width) const {
    return std::span(&map.at(first_pixel(picture_width)), width());
  }

  friend auto operator<=>(const PixelSpan&, const PixelSpan&) = default;
};

/// What lies between the edges by the even-odd rule, in reading order. No span is empty, and what would have
/// a negative coordinate is left out.
std::vector<PixelSpan> spans_inside(std::span<const VerticalEdge> edges);

}  // namespace purnel
