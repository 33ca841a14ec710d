#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

// Where a line is after a given length of it.

namespace purnel {

/// The arc length at each point; a closed line has one more, back at its first point.
inline std::vector<double> arc_lengths(std::span<const Point> line, bool closed) {
  std::vector<double> along(line.size() + closed);
  for (std::size_t i = 1; i < along.size(); ++i) {
    along[i] = along[i - 1] + distance(line[i - 1], line[i < line.size() ? i : 0]);
  }
  return along;
}

/// The point `along` from the line's start; its last point when it ends sooner. The line has points. It is
/// walked from its start for every question.
inline Point polyline_point_at(std::span<const Point> line, double along) {
  for (std::size_t i = 1; i < line.size(); ++i) {
    double size = distance(line[i - 1], line[i]);
    if (size >= along && size > 0) return line[i - 1] + along / size * (line[i] - line[i - 1]);
    along -= size;
  }
  return line.back();
}

inline Polyline reversed_polyline(std::span<const Point> line) {
  return {line.rbegin(), line.rend()};
}

}  // namespace purnel
