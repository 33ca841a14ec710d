#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/skeleton/chordal_axis/triangle_marks.h"

namespace purnel {

/// Takes the limbs off the axis that stand for mere bumps of the outline, the shortest first: those that lie
/// within the circle on the chord at their base. Gives the marks of all triangles, or none when the work is
/// too much.
std::optional<std::vector<TriangleMarks>> prune_limbs(Triangulation& mesh);

}  // namespace purnel
