#pragma once

// Which pixels show a true colour of the picture? A core pixel is one that is no mix of two clearly different
// neighbours on opposite sides of it, as anti-aliasing makes them.

#include "tracer/pixels/pixels.h"

namespace purnel {

/// The core pixels among `members`. Only members count as neighbours.
PixelMask core_mask(const RgbaImage& picture, const PixelMask& members);

/// What is known of a picture's soft edges before it has a palette.
struct EdgeMasks {
  /// Opaque pixels that are no fringe of an area against the empty sheet.
  PixelMask solid;
  /// The core pixels among the solid ones: what a palette is best made from.
  PixelMask solid_core;
  /// The core pixels among all opaque ones: those whose label can be trusted.
  PixelMask opaque_core;
};

EdgeMasks edge_masks(const RgbaImage& picture, Seen seen);

/// Whether the core pixels are enough to make a palette from; a picture of hair lines has hardly any.
inline bool has_enough_core(double core_pixels, double solid_pixels) {
  return core_pixels >= 16 && core_pixels >= 0.05 * solid_pixels;
}

}  // namespace purnel
