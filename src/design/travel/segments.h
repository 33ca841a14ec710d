#pragma once

#include <span>
#include <vector>

#include "geom/point.h"
#include "geom/segment.h"

namespace purnel {

/// The straight stretches that a line is made of: steps that go on in the direction of the first one are
/// one stretch.
std::vector<Segment> straight_segments(std::span<const Point> points);

/// Where the stretch that begins at `start`, which is not the last point, ends.
std::size_t end_of_straight(std::span<const Point> points, std::size_t start);

/// Travel is sewn in stitches of at most 3 mm.
inline constexpr double longest_travel_stitch = 30;

/// A straight way in equal stitches: the needle points strictly between its ends.
Polyline straight_split(Point from, Point to);

/// Thins a line so that no stitch is shorter than the minimum. One too small for even one stitch becomes
/// a short tack, back and forth over its middle. False when nothing of it lies 0.1 mm away from its start:
/// then there is nothing to sew.
bool thin_to_min_stitch(Polyline& points, double min_stitch);

}  // namespace purnel
