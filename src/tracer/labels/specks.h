#pragma once

// No shape smaller than the user's speck size shall reach the outlines: small regions go into a neighbour,
// the smallest first.

#include <cstdint>
#include <span>

#include "tracer/pixels/pixels.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

/// Where a speck's real colour is read.
struct PictureColours {
  const RgbaImage& picture;
  Seen seen;
  /// Pixels that don't count. May be empty.
  const PixelMask& fringe;
};

/// Merges the regions of fewer than `least_area` pixels that have a neighbour; those of `protected_colours`
/// only up to three pixels, and what belongs to small letters on white paper only when it is noise. The
/// palette stays as it is.
void merge_specks(QuantisedPicture& quantised, std::uint32_t least_area,
                  std::span<const Rgb> protected_colours, const PictureColours& colours);

}  // namespace purnel
