#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

/// Short lines from the foot of one letter to that of the next, as script has them. There the thread may go
/// on: anywhere else it would be a stroke of its own, and "ri" would read "n". `letters` are the lines of a
/// text's letters in 0.1 mm, row by row from left to right, with their dots.
std::vector<Polyline> letter_joins(std::vector<std::vector<Polyline>> letters);

}  // namespace purnel
