#pragma once

#include <span>

#include "geom/point.h"

namespace purnel {

/// How wide is a shape at its widest, however it branches and bends? The diameter of the largest disc that
/// fits into it under the even-odd rule. Never too much; a little too small for a very long shape.
double widest_disc(std::span<const Ring> rings);

}  // namespace purnel
