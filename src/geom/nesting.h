#pragma once

#include <cstddef>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// For every ring the others that it lies in, judged by its first point and a winding number other than 0.
/// Right for rings that don't cross. Rings of fewer than 3 points neither hold nor lie in any.
std::vector<std::vector<std::size_t>> rings_around(const Shape& rings);

}  // namespace purnel
