#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// The rings that follow a shape's outline half a `spacing` inside it, one and a half, and so on, outermost
/// level first. Rings of no more than `spacing`² are left out, and the first level without any is the end.
///
/// Every level is made from the outline itself, so that no error adds up.
std::vector<Shape> inset_levels(std::span<const Ring> rings, FillRule rule, double spacing,
                                std::size_t most_levels);

}  // namespace purnel
