#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "stitch/fill/row_fill.h"

// A motif sewn as it is drawn, copy after copy.

namespace purnel {

/// Needle points of the copies that lie in the shape, laid out from `origin` on. The copies of a row hang
/// together, rows run there and back, and what the outline leaves shorter than `shortest_piece` isn't sewn.
///
/// None for more than `most_motif_tiles`, and for a motif that can't be tiled.
std::optional<std::vector<Polyline>> tile_motif(std::span<const Ring> rings, FillRule rule,
                                                const Motif& motif, Point origin, double stitch_length,
                                                double shortest_piece);

/// What the user should know about a motif that is to be sewn like that.
std::vector<std::string> motif_tiling_notes(const Motif& motif);

}  // namespace purnel
