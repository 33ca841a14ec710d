#pragma once

#include <cstdint>
#include <span>

#include "geom/point.h"

namespace purnel {

/// The needle points of a line sewn `repeats` times, there and back; a closed one ends where it began.
Polyline running_stitch(std::span<const Point> line, bool closed, double stitch_length,
                        std::uint32_t repeats = 1);

}  // namespace purnel
