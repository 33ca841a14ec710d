#pragma once

#include <optional>
#include <span>

#include "geom/point.h"

namespace purnel {

/// A smooth line along the middle of a shape, as evenly spaced points.
struct CentrePath {
  Polyline points;  // at least 3; a closed path doesn't repeat its first one
  double step = 0;
  bool closed = false;

  double length() const { return static_cast<double>(points.size() - (closed ? 0 : 1)) * step; }
};

/// The line with points about `step` apart, smoothed. Open ends stay. None for a line without length.
std::optional<CentrePath> resample_smooth(std::span<const Point> line, bool closed, double step);

/// The point at an arc length. A closed path goes round; an open one goes straight on beyond its ends.
Point path_point(const CentrePath& path, double along);

/// As `resample_smooth`, but the ends of an open line are cut off and grown anew along the arcs that lead up
/// to them: in a blunt end a centre line bends off into one corner. `width` is that of the shape.
std::optional<CentrePath> extend_centre_path(std::span<const Point> line, bool closed, double step,
                                             double width);

}  // namespace purnel
