#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <span>

#include "geom/point.h"

namespace purnel {

/// A straight stretch of a line or of thread.
struct Segment {
  Point from;
  Point to;
};

/// Where the lines through two segments meet, in shares of each segment: beyond 0 to 1 it is not on them.
struct LineCrossing {
  double on_a = 0;
  double on_b = 0;

  bool is_on_both() const { return on_a >= 0 && on_a <= 1 && on_b >= 0 && on_b <= 1; }
};

/// None for lines that run the same way; `least` is the smallest cross product that tells them apart.
inline std::optional<LineCrossing> crossing_of(const Segment& a, const Segment& b, double least = 1e-12) {
  Point along_a = a.to - a.from;
  Point along_b = b.to - b.from;
  double turn = cross(along_a, along_b);
  if (std::abs(turn) < least) return std::nullopt;
  Point between = b.from - a.from;
  return LineCrossing{cross(between, along_b) / turn, cross(between, along_a) / turn};
}

/// How far along the segment, from 0 to 1, its nearest point to `point` lies; 0 for one without length.
inline double nearest_fraction(Point point, Point from, Point to) {
  Point way = to - from;
  double square = dot(way, way);
  return square > 0 ? std::clamp(dot(point - from, way) / square, 0.0, 1.0) : 0;
}

inline double distance_to_segment(Point point, Point from, Point to) {
  return distance(point, from + nearest_fraction(point, from, to) * (to - from));
}

/// Whether each has its ends on the two sides of the other. To touch is not to cross.
inline bool cross_properly(const Segment& a, const Segment& b) {
  auto parts = [](const Segment& line, const Segment& other) {
    Point along = line.to - line.from;
    return cross(along, other.from - line.from) * cross(along, other.to - line.from) < 0;
  };
  return parts(a, b) && parts(b, a);
}

/// 0 when they cross.
inline double segment_distance(const Segment& a, const Segment& b) {
  if (cross_properly(a, b)) return 0;
  return std::min({distance_to_segment(a.from, b.from, b.to), distance_to_segment(a.to, b.from, b.to),
                   distance_to_segment(b.from, a.from, a.to), distance_to_segment(b.to, a.from, a.to)});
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
