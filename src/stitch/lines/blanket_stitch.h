#pragma once

#include <span>

#include "geom/point.h"
#include "geom/winding.h"

namespace purnel {

/// A running line with a prong out and back about every `spacing`, and one that halves every corner. Prongs
/// stand on the left of the line for a positive `prong`, their length, and on the right for a negative one.
Polyline blanket_stitches(std::span<const Point> line, bool closed, double spacing, double prong);

/// On which side of one of its rings a shape lies: 1 on the left, -1 on the right.
double inside_side(const WindingIndex& shape, std::span<const Point> ring);

}  // namespace purnel
