#pragma once

#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/column/column.h"

namespace purnel {

/// Columns laid along the skeleton of one outline and its holes, as strokes of a pen would be: each keeps its
/// width through corners and junctions and runs on nearly to the outline, so they overlap where they meet.
/// None unless together they cover the shape and stay inside it. Never an empty list.
std::optional<std::vector<Column>> overlap_columns(std::span<const Ring> rings);

}  // namespace purnel
