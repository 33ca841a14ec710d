#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "stitch/fill/row_fill.h"

namespace purnel {

/// Where the lines of a motif cross the rows of a fill: rising positions along each row, by its number.
using MotifCrossings = std::unordered_map<std::int64_t, std::vector<double>>;

/// Tiles the fill's motif over the area. Empty for a fill without one, and for one whose rows fade: they lie
/// on no grid that a motif could follow.
MotifCrossings motif_row_crossings(std::span<const Ring> rings, const FillSettings& settings);

}  // namespace purnel
