#pragma once

#include <cstddef>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// For every ring the others that it lies in, in rising order.
///
/// Right for rings that don't cross; they may touch, and of two equal ones the later lies in the earlier.
/// Rings of fewer than 3 points neither hold nor lie in any.
using RingNesting = std::vector<std::vector<std::size_t>>;
RingNesting rings_around(const Shape& rings);

}  // namespace purnel
