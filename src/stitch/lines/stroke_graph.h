#pragma once

#include <cstddef>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// A piece of a line between two places where lines meet or end.
struct StrokeEdge {
  std::size_t start = 0;  // nodes
  std::size_t end = 0;
  Polyline points;
  double length = 0;

  std::size_t far_end(std::size_t node) const { return node == start ? end : start; }
};

/// Lines cut wherever they touch or cross: the pieces, and the places where they meet.
struct StrokeGraph {
  std::vector<Point> nodes;
  std::vector<StrokeEdge> edges;
  std::vector<std::vector<std::size_t>> edges_at;  // of each node, in rising order; a loop stands there once
};

/// Ends within `join_distance` of another line or of each other are joined.
StrokeGraph cut_strokes(const std::vector<Polyline>& lines, double join_distance);

}  // namespace purnel
