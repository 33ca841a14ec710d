#pragma once

// The steps between JPEG blocks would become false outlines. Where both sides of a seam are smooth and the
// step is small, it is spread into a ramp over eight pixels; real edges stay as they are.

#include <optional>

#include "image/rgba_image.h"

namespace purnel {

struct Deblocking {
  /// Steps up to this many times the grid's excess are removed.
  double strength_factor = 0;
  /// In levels: a slope this steep beside a seam is detail, and the seam is left alone.
  int activity_limit = 0;
  /// By which share of the strength the correction of one row may differ from that of its block.
  double clamp_factor = 0;
  friend bool operator==(const Deblocking&, const Deblocking&) = default;
};

/// None when the picture shows no blocks. Alpha stays as it is.
std::optional<RgbaImage> deblock_picture(const RgbaImage& picture, const Deblocking& settings);

}  // namespace purnel
