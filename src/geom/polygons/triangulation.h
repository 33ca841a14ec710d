#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

// Which triangles fill a shape, and which of them are neighbours. The chain of edges between neighbours runs
// along the middle of the shape: that is what they are made for.

namespace purnel {

/// An outline is sampled at least this often. No edge is forced into the triangles: it is the dense samples
/// that keep the outline among them.
inline constexpr double outline_sample_step = 1.5;

/// Where on the outline a corner of the triangles lies.
struct VertexOrigin {
  std::size_t ring = 0;      // among all rings that were given
  std::size_t index = 0;     // among that ring's samples
  std::size_t ring_len = 0;  // how many samples it has
};

/// The edge between two corners, by their indices.
using TriangleEdge = std::array<std::size_t, 2>;

/// Slot k is the edge opposite corner k. It has no neighbour where it is part of the outline.
struct Triangle {
  std::array<std::size_t, 3> corners{};
  std::array<std::optional<std::size_t>, 3> neighbours{};

  TriangleEdge edge(std::size_t slot) const { return {corners[(slot + 1) % 3], corners[(slot + 2) % 3]}; }

  /// 1 in an end of the shape, 2 along a stretch of it (a sleeve), 3 in a junction.
  std::size_t links() const;

  /// The first slot that has this neighbour.
  std::optional<std::size_t> slot_to(std::size_t neighbour) const;

  /// The first slot that has a neighbour, but not this one.
  std::optional<std::size_t> first_slot(std::optional<std::size_t> except_to = std::nullopt) const;
};

struct Triangulation {
  std::vector<Point> points;  // the samples, ring after ring
  std::vector<VertexOrigin> origins;
  std::vector<Triangle> triangles;

  Point centroid(std::size_t triangle) const;
  Point midpoint(TriangleEdge edge) const { return (points[edge[0]] + points[edge[1]]) / 2; }
  double length(TriangleEdge edge) const { return distance(points[edge[0]], points[edge[1]]); }

  /// The vertex that lies `steps` further along the same ring.
  std::size_t along_ring(std::size_t vertex, std::size_t steps) const;
};

/// The Delaunay triangles of the rings' samples that lie inside, by the even-odd rule. Rings smaller than one
/// step squared give no samples. An outline that is too long or too tangled for it gives no triangles.
///
/// The order of the triangles is the same in every run; those who read them let it decide ties.
Triangulation triangulate_rings(std::span<const Ring> rings);

}  // namespace purnel
