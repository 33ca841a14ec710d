#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// The needle points of a line sewn `repeats` times, there and back; a closed one ends where it began.
Polyline running_stitch(std::span<const Point> line, bool closed, double stitch_length,
                        std::uint32_t repeats = 1);

/// Lines that touch (within `join_distance`) or cross become one way that passes them all and goes twice
/// only where it has to come back; one way for each connected group.
std::vector<Polyline> join_strokes(const std::vector<Polyline>& lines, double join_distance);

}  // namespace purnel
