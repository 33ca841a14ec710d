#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// A cross in every square cell whose middle lies in the shape. Cells count from (0, 0), so all objects of a
/// design share one canvas. Neighbours in a row are one line: half of each cross out, the other half back.
///
/// None when the shape's box has more than a million cells.
std::optional<std::vector<Polyline>> cross_stitch(std::span<const Ring> rings, FillRule rule, double cell);

}  // namespace purnel
