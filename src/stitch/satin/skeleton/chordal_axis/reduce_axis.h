#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/skeleton/chordal_axis/triangle_marks.h"

namespace purnel {

/// Parts neighbouring triangles until the axis is only paths and cycles, one for each column: bumps are
/// pruned, sharp corners split, and at every junction the side branch is cut off.
///
/// With `strict` it gives none for a corner that turns by more than 120°, and for a junction that has no
/// plain side branch.
std::optional<std::vector<TriangleMarks>> reduce_axis(Triangulation& mesh, bool strict);

}  // namespace purnel
