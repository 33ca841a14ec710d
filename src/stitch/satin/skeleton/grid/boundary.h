#pragma once

#include <cmath>
#include <cstddef>
#include <optional>
#include <vector>

#include "geom/segment.h"
#include "stitch/satin/column/shape_probe.h"

// How far is the outline, from a point or along a ray? All that is made of a skeleton keeps asking.

namespace purnel {

/// A point of a skeleton's rings: `t` of the way from vertex `edge` of the ring to the next one.
struct BoundaryPoint {
  Point point;
  std::size_t ring = 0;
  std::size_t edge = 0;
  double t = 0;
};

/// The edge from vertex `index` of a ring to the next one.
struct RingEdge {
  Point from;
  Point to;
  std::size_t ring = 0;
  std::size_t index = 0;

  BoundaryPoint at(double t) const { return {from + t * (to - from), ring, index, t}; }
};

/// All edges, ring after ring, the closing ones included.
std::vector<RingEdge> ring_edges(const Shape& rings);

/// Where the line of a ray meets the line of an edge.
struct RayCrossing {
  double along_ray = 0;
  double on_edge = 0;  // as a share of the edge

  /// With enough slack that a ray through a vertex can't slip between its two edges.
  bool is_on_edge() const { return on_edge >= -1e-9 && on_edge <= 1.000000001; }
};

/// None when they run the same way. As `crossing_of`, to which a ray would have to be given as two points,
/// at the cost of the last bits of its direction.
inline std::optional<RayCrossing> ray_crossing(Point origin, Point direction, Point from, Point to) {
  double turn = cross(direction, to - from);
  if (std::abs(turn) < 1e-12) return std::nullopt;
  return RayCrossing{cross(from - origin, to - from) / turn, cross(from - origin, direction) / turn};
}

/// A shape's rings with an index of their edges. Borrows the rings.
class Boundary {
 public:
  explicit Boundary(const Shape& rings) : rings_(rings), edges_(ring_edges(rings)), probe_(rings) {}
  explicit Boundary(Shape&&) = delete;

  const Shape& rings() const { return rings_; }
  const ShapeProbe& probe() const { return probe_; }

  /// Where a ray first meets the outline within `reach`. What is no more than 0.001 away doesn't count, so a
  /// ray may start on the outline. `direction` is a unit vector; of two edges met at once the first counts.
  std::optional<BoundaryPoint> cast_ray(Point origin, Point direction, double reach) const;

  /// `visit(edge)` in ring order for all edges within `reach` of the point, and for some others.
  template <class Visit>
  void near_point(Point point, double reach, Visit&& visit) const {
    probe_.edges().near_point(point, reach, [&](std::size_t i) { visit(edges_[i]); });
  }

 private:
  const Shape& rings_;
  std::vector<RingEdge> edges_;  // numbered as in the probe
  ShapeProbe probe_;
};

/// On the skeleton this is half the shape's width. Infinite without rings.
inline double distance_to_boundary(Point point, const Boundary& boundary) {
  return boundary.probe().distance_to_edge(point);
}

}  // namespace purnel
