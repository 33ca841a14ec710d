#pragma once

#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// Colours that cover too little for clustering to find them, the most frequent first: those of flat spots
/// which no blend of the palette explains (`residual` is what the unmixing left), and of stripes two cells
/// wide. All lie far from the palette and from white.
std::vector<Rgb> find_missed_colours(const LogoPicture& picture, const CellPlane& residual,
                                     std::span<const Rgb> palette);

}  // namespace purnel
