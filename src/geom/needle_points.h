#pragma once

#include <span>

#include "geom/point.h"

namespace purnel {

/// The needle points of a running stitch along a line: stitches near `stitch_length`, shared evenly, none
/// straying more than `tolerance` from the line, a needle in every corner of 45° or more, and no short
/// last stitch. To close a line, repeat its first point at the end.
Polyline stitch_along_polyline(std::span<const Point> line, double stitch_length, double tolerance);

}  // namespace purnel
