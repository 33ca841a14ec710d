#pragma once

#include <vector>

#include "stitch/satin/column/column.h"
#include "svg/style/pen_marks.h"

namespace purnel {

/// Round ends are blunt: shorter stitches would look ragged, and pile up.
inline constexpr double shortest_end_rung = 11;

/// The rungs that a pen's end adds to a column beyond its last one, in the direction of `ahead`, which is
/// half as long as the line is wide. A flat end adds none.
std::vector<Rung> pen_end(const Rung& last, Point ahead, LineCap cap);

}  // namespace purnel
