#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "geom/polygons/triangulation.h"

// Where the chordal axis leads from a triangle. A chord is an edge between two neighbouring triangles.

namespace purnel {

/// The way out of a triangle through one of its slots that has a neighbour.
struct AxisExit {
  std::size_t triangle = 0;
  std::size_t slot = 0;
  friend auto operator<=>(const AxisExit&, const AxisExit&) = default;
};

/// Follows the axis from chord to chord, up to an end, a junction or the triangle where it began.
class AxisWalk {
 public:
  AxisWalk(const Triangulation& mesh, AxisExit exit);

  /// Crosses the next chord; false when the branch ends here.
  bool advance();

  TriangleEdge chord() const { return chord_; }  // the last one crossed
  std::size_t previous() const { return previous_; }
  std::size_t current() const { return current_; }
  bool is_back_at_start() const { return current_ == start_; }

  /// From the middle of the first chord to that of the last.
  double travelled() const { return travelled_; }

 private:
  const Triangulation& mesh_;
  std::size_t start_;
  std::size_t previous_;
  std::size_t current_;
  TriangleEdge chord_;
  double travelled_ = 0;
};

/// A whole branch: chord i lies between triangles i and i + 1. A cycle ends with its first triangle.
struct AxisBranch {
  std::vector<TriangleEdge> chords;
  std::vector<std::size_t> triangles;
};

AxisBranch collect_branch(const Triangulation& mesh, AxisExit exit);

/// The measure of "near" at a triangle: its edges are about as long as the shape is wide there.
double triangle_mean_edge(const Triangulation& mesh, std::size_t triangle);

/// The unit vector from a triangle's centroid to where the branch is, two mean edges on.
Point branch_direction(const Triangulation& mesh, AxisExit exit);

/// The first triangle within a mean edge along the branch that `is_wanted`, and its way back.
template <class IsWanted>
std::optional<AxisExit> walk_axis_branch(const Triangulation& mesh, AxisExit exit, IsWanted&& is_wanted) {
  double limit = triangle_mean_edge(mesh, exit.triangle);
  AxisWalk walk(mesh, exit);
  while (!walk.is_back_at_start() && !(walk.travelled() > limit)) {
    if (is_wanted(walk.current()))
      return AxisExit{walk.current(), mesh.triangles[walk.current()].slot_to(walk.previous()).value()};
    if (!walk.advance()) break;
  }
  return std::nullopt;
}

/// Parts a triangle from its neighbour, and tells which one that was.
std::size_t unlink_triangles(Triangulation& mesh, AxisExit exit);

}  // namespace purnel
