#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// A wandering line through a grid of points `step` apart, which starts at the shape's least corner. It goes
/// out along every branch and back again, so it ends where it began; parts that no step joins get a line
/// each.
///
/// The same `seed` gives the same line on every machine. None for a grid of more than `most_meander_points`.
std::optional<std::vector<Polyline>> meander_fill(std::span<const Ring> rings, FillRule rule, double step,
                                                  double stitch_length, std::uint64_t seed);

}  // namespace purnel
