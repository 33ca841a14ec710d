#pragma once

#include <algorithm>
#include <limits>
#include <span>

#include "geom/point.h"

namespace purnel {

/// How far along the segment, from 0 to 1, its nearest point to `point` lies; 0 for one without length.
inline double nearest_fraction(Point point, Point from, Point to) {
  Point way = to - from;
  double square = dot(way, way);
  return square > 0 ? std::clamp(dot(point - from, way) / square, 0.0, 1.0) : 0;
}

inline double distance_to_segment(Point point, Point from, Point to) {
  return distance(point, from + nearest_fraction(point, from, to) * (to - from));
}

/// To the nearest edge of a closed line, its closing edge included; infinite for one without points.
inline double distance_to_ring(Point point, std::span<const Point> ring) {
  double nearest = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Point next = ring[i + 1 < ring.size() ? i + 1 : 0];
    nearest = std::fmin(nearest, distance_to_segment(point, ring[i], next));
  }
  return nearest;
}

}  // namespace purnel
