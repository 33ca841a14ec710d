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

/// The same of letters whose strokes are thinner than a thread. They keep their small parts, such as the bar
/// of a "t", and end half a stroke early: the thread reaches beyond its last stitch, where the next letter
/// may stand.
std::vector<Polyline> letter_lines(Shape letters);

}  // namespace purnel
