#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Lines along the middle of a shape in 0.1 mm, from end to end, and from one place where they meet to the
/// next. It should be no wider than `widest` anywhere, for much wider parts would be lost; a hairline may be
/// as thin as it likes. `thin` is a result of `normalize_shape`. Work is spent for each 0.1 mm square of the
/// boxes around its pieces.
std::vector<Polyline> middle_lines(const Shape& thin, double widest);

/// Whether no ring is larger than letters are that have thin parts. A word looks odd when only some of its
/// letters become lines, so these are taken all together or not at all.
bool may_be_letters(std::span<const Ring> rings);

}  // namespace purnel
