#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

/// A line is nowhere wider than this, but for the knots where several meet.
inline constexpr double widest_line = 8;

/// Lines along the middle of a shape in 0.1 mm, from end to end, and from one place where they meet to the
/// next. Parts much wider than `widest_line` would be lost; a hairline may be as thin as it likes. `thin` is
/// a result of `normalize_shape`. Work is spent for each 0.1 mm square of the boxes around its pieces.
std::vector<Polyline> middle_lines(const Shape& thin);

}  // namespace purnel
