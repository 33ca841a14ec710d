#pragma once

#include <cstddef>
#include <limits>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Into how many equal pieces a stretch is cut so that none is longer than `longest`: at least 1, and
/// never more than ten million, whatever the limit.
std::size_t count_pieces(double length, double longest);

struct PathSample {
  Point point;
  Point direction;  // unit vector of the segment it lies on; (0, 0) when that has no length
};

double polyline_length(std::span<const Point> line);

/// Where a line comes nearest to a point; the first of equally near places.
struct NearestPlace {
  double along = 0;  // from the line's start
  double distance = std::numeric_limits<double>::infinity();
};
NearestPlace nearest_place(std::span<const Point> line, Point point);

/// An arc length on a closed line, brought into one turn of it.
double within_turn(double along, double turn);

/// Points at even steps of arc length as near to `spacing` as fits, both ends included. A sample on a
/// vertex belongs to the segment that ends there. Empty for a line without length.
std::vector<PathSample> resample_polyline(std::span<const Point> line, double spacing);

/// The same line with no piece longer than `max_len`; segments without length vanish.
Polyline subdivide_polyline(std::span<const Point> line, double max_len);

/// Drops points nearer than `min_dist` to the one kept before; both ends stay.
void drop_close_points(Polyline& line, double min_dist);

/// Appends the cubic Bezier's points after `p0` so that none of the chords strays further than `tol`
/// (at most 1024 points).
void flatten_cubic(Point p0, Point p1, Point p2, Point p3, double tol, Polyline& out);

}  // namespace purnel
