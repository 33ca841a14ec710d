#pragma once

#include <optional>
#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// Colours that cover too little for clustering to find them, the most frequent first: those of flat spots
/// which no blend of the palette explains (`residual` is what the unmixing left), and of stripes two cells
/// wide. All lie far from the palette and from white.
std::vector<Rgb> find_missed_colours(const LogoPicture& picture, const CellPlane& residual,
                                     std::span<const Rgb> palette);

/// The colour of lines and letters too thin for any of that: where enough cells agree, the one that lies
/// farthest from all blends of the palette. Once it is known, others may show.
std::optional<Rgb> find_line_colour(const LogoPicture& picture, const CellPlane& residual);

}  // namespace purnel
