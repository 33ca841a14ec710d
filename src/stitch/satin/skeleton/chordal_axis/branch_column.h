#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/column/column.h"
#include "stitch/satin/skeleton/chordal_axis/axis_walk.h"
#include "stitch/satin/skeleton/chordal_axis/triangle_marks.h"

// The column along one branch of the reduced axis: its rails run through the ends of the branch's chords, and
// the chords tie them.

namespace purnel {

struct ReducedAxis {
  Triangulation mesh;
  std::vector<TriangleMarks> marks;
  std::vector<bool> was_junction;  // before the reduction: chords of such a triangle lie askew
};

/// For a branch from one end to another. None when a rail would be a single point.
std::optional<Column> column_along_branch(const ReducedAxis& axis, const AxisBranch& branch);

/// For a branch that comes back to its first triangle. None when a rail would be no ring.
std::optional<Column> column_round_cycle(const Triangulation& mesh, const AxisBranch& cycle);

}  // namespace purnel
