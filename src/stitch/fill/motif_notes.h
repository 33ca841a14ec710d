#pragma once

#include <span>
#include <string>
#include <vector>

#include "stitch/fill/row_fill.h"

namespace purnel {

/// A note for a motif that can't be tiled, or whose tile is too small to be made out, however it is sewn.
std::vector<std::string> motif_size_notes(const Motif& motif);

/// What the user should know about a motif that is to show in the rows of a fill.
std::vector<std::string> motif_notes(const Motif& motif, std::span<const Ring> rings, Point origin,
                                     double row_angle);

}  // namespace purnel
