#pragma once

#include <optional>
#include <span>

#include "stitch/satin/column/column.h"
#include "stitch/satin/skeleton/branches/branch_centrelines.h"

namespace purnel {

/// The column of one stroke, with a rung square to its centre line every 0.2 mm. Where the stroke meets
/// others it keeps its course and its width. None when the line is nowhere in the middle of the shape for
/// long.
std::optional<Column> piece_column(const Boundary& boundary, std::span<const ChordCut> cuts,
                                   const BranchCentreline& piece);

}  // namespace purnel
