#pragma once

#include <optional>
#include <span>

#include "geom/point.h"

namespace purnel {

/// Where in a design does a photo lie? A parallelogram, in 0.1 mm.
struct PhotoFrame {
  Point origin;           // the photo's top left corner
  Point top_edge;         // from there to its top right corner
  Point left_edge;        // and to its bottom left one
  bool is_exact = false;  // it is the outline itself; else it covers the outline, which cuts the rows
};

/// An outline that is one parallelogram is the frame, however it is turned or sheared. Any other gets the
/// smallest upright one of the photo's `proportion` (height ÷ width) that covers it. None without a point.
std::optional<PhotoFrame> photo_frame(std::span<const Ring> rings, double proportion);

}  // namespace purnel
