#pragma once

#include <cstddef>
#include <span>

#include "stitch/satin/column/column.h"

// Three flaws that tell a good way to cut a shape into columns from a worse one. Fewer is better.

namespace purnel {

/// Points with at least 3 others of the list within 0.25 mm.
std::size_t count_crowded_points(std::span<const Point> points);

/// Rungs that run into another, nearly parallel column, crossing its rungs at more than 25°. At the shape's
/// inner corners columns have to meet somehow: nothing counts there.
std::size_t count_crossing_rungs(std::span<const Ring> rings, FillRule rule, std::span<const Column> columns);

/// Inner rungs of one column that lean more than 30° from square to it. `rungs` lie 0.3 mm apart. Near an
/// end that lies along the outline rungs follow the end: none counts there.
std::size_t count_slanted_rungs(std::span<const Ring> rings, bool closed, std::span<const Rung> rungs);

}  // namespace purnel
