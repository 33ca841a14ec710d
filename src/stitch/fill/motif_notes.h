#pragma once

#include <span>
#include <string>
#include <vector>

#include "stitch/fill/row_fill.h"

namespace purnel {

/// What the user should know about a motif that is to show in the rows of a fill.
std::vector<std::string> motif_notes(const Motif& motif, std::span<const Ring> rings, Point origin,
                                     double row_angle);

}  // namespace purnel
