#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// A cross in every square cell whose middle lies in the shape. Cells count from (0, 0), so all objects of a
/// design share one canvas, and a drawing on squares of their size gets a cell for each square. Crosses that
/// touch are one closed line, which goes along no way but their own diagonals and sides; the same half of
/// each is on top.
///
/// None when the shape's box has more than `most_cross_cells`.
std::optional<std::vector<Polyline>> cross_stitch(std::span<const Ring> rings, FillRule rule, double cell);

}  // namespace purnel
