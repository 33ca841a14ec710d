#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

/// Lines that touch (within `join_distance`) or cross become one way that passes them all and goes twice
/// only where it has to come back; one way for each connected group.
std::vector<Polyline> join_strokes(const std::vector<Polyline>& lines, double join_distance);

}  // namespace purnel
