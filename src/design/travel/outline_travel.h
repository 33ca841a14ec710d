#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// A way along an outline from near one point to near another, whichever way round is shorter: the
/// stitches after `from` up to and including `to`. Each ring has its first point again at its end. None
/// when the points lie at different rings or over 1.5 mm off, or when the way is longer than allowed.
std::optional<Polyline> outline_travel(std::span<const Polyline> rings, Point from, Point to,
                                       double most_length);

/// Lines as running stitches of at most 3 mm each, without the first point of each line and without the
/// very last point, which the next stitch brings. Empty when they aren't sewable.
Polyline travel_run_stitches(std::span<const Polyline> lines);

/// The same way with fewer points, none of those left out farther than `tolerance` from it.
Polyline simplify_polyline(std::span<const Point> points, double tolerance);

}  // namespace purnel
