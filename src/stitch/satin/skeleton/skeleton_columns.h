#pragma once

#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/column/column.h"
#include "stitch/satin/skeleton/branches/branch_centrelines.h"

// Columns that follow the middle of a shape and share it out among themselves. The road to them is
// `build_skeleton`, `skeleton_branches`, `branch_centrelines`, `skeleton_columns`; one skeleton serves for
// many tries with other options.

namespace purnel {

/// Cuts a skeleton's rings apart and makes a column of each face, in the order of the centre lines. None
/// unless every line has a face of its own and every column suits its face.
///
/// With `cut_corners` the rails pass straight by notches of the outline, and a column may widen more.
std::optional<std::vector<Column>> skeleton_columns(const Shape& rings,
                                                    std::span<const BranchCentreline> centrelines,
                                                    std::span<const ChordCut> cuts, bool cut_corners);

}  // namespace purnel
