#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "geom/point.h"
#include "geom/transform.h"

namespace purnel {

/// A point of a curve with the controls on both sides of it. A handle equal to the point, exactly, makes
/// that side straight.
struct BezierNode {
  Point point;
  Point h_in;
  Point h_out;
  friend bool operator==(const BezierNode&, const BezierNode&) = default;
};

/// Segment i runs from node i to node i + 1; a closed subpath has one more back to node 0, which is
/// never repeated at the end.
struct BezierSubpath {
  std::vector<BezierNode> nodes;
  bool closed = false;
  friend bool operator==(const BezierSubpath&, const BezierSubpath&) = default;
};

using BezierPath = std::vector<BezierSubpath>;

struct FlatSubpath {
  std::vector<Point> points;
  bool closed = false;
};

/// One drawing command with absolute points; `c1` and `c2` are the controls of the curves (a quadratic
/// has only `c1`).
struct PathCommand {
  enum class Kind : unsigned char { Move, Line, Quadratic, Cubic, Close };
  Kind kind = Kind::Move;
  Point to;
  Point c1;
  Point c2;
  friend bool operator==(const PathCommand&, const PathCommand&) = default;
};

/// The value of a `d` attribute as absolute commands: shorthands spelt out, arcs as cubics, a close
/// followed by a move where drawing goes on. Ends at the first error and keeps all before it.
std::vector<PathCommand> parse_path_commands(std::string_view data);

/// The same as an editable path; empty when the text holds nothing that can be drawn.
BezierPath parse_svg_path_data(std::string_view data);

BezierPath bezier_path_from_commands(const std::vector<PathCommand>& commands, const Transform& transform);

std::string bezier_path_to_svg_data(const BezierPath& path);

BezierPath transform_bezier_path(const BezierPath& path, const Transform& transform);

/// The segments of a subpath as (start node, end node).
std::vector<std::pair<std::size_t, std::size_t>> segment_pairs(const BezierSubpath& subpath);

/// Point lists that stray at most 0.3 from the curve.
std::vector<FlatSubpath> flatten_bezier_path(const BezierPath& path);

}  // namespace purnel
