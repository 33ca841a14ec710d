#include "geom/polygons/triangulation.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>
#include <tuple>

#include "base/budget.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "geom/winding.h"

namespace purnel {

namespace {

/// 2.4 m of outline. The work grows with the square of this number.
constexpr std::size_t most_samples = 16'000;

/// In circles looked at; making a triangle counts as several. Samples that all lie on one circle have every
/// triangle made anew for each of them.
constexpr std::size_t most_work = 400'000'000;
constexpr std::size_t work_of_new_triangle = 40;
constexpr double work_per_step = 6;

using Corners = std::array<std::size_t, 3>;

struct Circle {
  Point centre;
  double radius_sq = 0;
};

/// None for points on a line.
std::optional<Circle> circumcircle(Point a, Point b, Point c) {
  double d = 2 * (a.x * (b.y - c.y) + b.x * (c.y - a.y) + c.x * (a.y - b.y));
  if (std::abs(d) < 1e-12) return std::nullopt;
  Point centre = {(dot(a, a) * (b.y - c.y) + dot(b, b) * (c.y - a.y) + dot(c, c) * (a.y - b.y)) / d,
                  (dot(a, a) * (c.x - b.x) + dot(b, b) * (a.x - c.x) + dot(c, c) * (b.x - a.x)) / d};
  return Circle{centre, dot(centre - a, centre - a)};
}

/// Each has the triangle on its left.
std::array<TriangleEdge, 3> edges_of(const Corners& corners) {
  return {{{corners[0], corners[1]}, {corners[1], corners[2]}, {corners[2], corners[0]}}};
}

std::uint64_t key_of(TriangleEdge edge) {
  return std::uint64_t{std::min(edge[0], edge[1])} << 32 | std::max(edge[0], edge[1]);
}

/// Counts how many of a few triangles have each edge. Unlike a hash map it is emptied without freeing
/// anything.
class EdgeCounts {
 public:
  void start_anew(std::size_t edges) { slots_.assign(std::bit_ceil(2 * edges + 1), {}); }

  std::size_t& operator[](TriangleEdge edge) {
    std::uint64_t key = key_of(edge);
    std::size_t mask = slots_.size() - 1, at = (key * 0x9e3779b97f4a7c15 >> 32) & mask;
    while (slots_[at].count != 0 && slots_[at].key != key) at = (at + 1) & mask;
    slots_[at].key = key;
    return slots_[at].count;
  }

 private:
  struct Slot {
    std::uint64_t key = 0;
    std::size_t count = 0;
  };
  std::vector<Slot> slots_;
};

/// Bowyer and Watson's way: each new point takes away the triangles whose circle holds it, and is joined to
/// the rim of the cavity that they leave.
class DelaunayBuilder {
 public:
  explicit DelaunayBuilder(const std::vector<Point>& samples) : points_(samples), samples_(samples.size()) {
    Box box = box_around(samples);
    Point size = box.max - box.min, centre = box.min + size / 2;
    double far = 20 * std::fmax(std::fmax(size.x, size.y), 1);
    for (Point way : {Point{-far, -far}, Point{far, -far}, Point{0, far}}) points_.push_back(centre + way);
    add({samples_, samples_ + 1, samples_ + 2});
  }

  /// The triangles between samples; none when the work is too much.
  std::vector<Corners> build() {
    for (std::size_t sample = 0; sample < samples_; ++sample) {
      find_cavity(points_[sample]);
      find_rim();
      while (work_ <= most_work && spare_hidden_triangles(points_[sample])) find_rim();
      remove_cavity();
      for (TriangleEdge edge : rim_) add({edge[0], edge[1], sample});
      std::size_t work = reaches_.size() + work_of_new_triangle * rim_.size();
      spend(static_cast<double>(work) / work_per_step);
      work_ += work;
      if (work_ > most_work || reaches_.size() > 8 * (samples_ + 3)) return {};
    }
    std::vector<Corners> kept;
    for (std::size_t i = 0; i < corners_.size(); ++i)
      if (!is_flat(i) && std::ranges::max(corners_[i]) < samples_) kept.push_back(corners_[i]);
    return kept;
  }

 private:
  static constexpr double endless = std::numeric_limits<double>::infinity();

  bool is_flat(std::size_t triangle) const { return reaches_[triangle].radius_sq == endless; }

  void add(const Corners& corners) {
    // A point on the circle is inside, whichever way it was rounded.
    constexpr double slack = 1.000000001;
    std::optional<Circle> circle =
        circumcircle(points_[corners[0]], points_[corners[1]], points_[corners[2]]);
    reaches_.push_back(circle ? Circle{circle->centre, circle->radius_sq * slack} : Circle{{}, endless});
    corners_.push_back(corners);
  }

  bool box_holds(const Corners& corners, Point point) const {
    const Point points[] = {points_[corners[0]], points_[corners[1]], points_[corners[2]]};
    return holds(grown(box_around(points), 1e-6), point);
  }

  void find_cavity(Point point) {
    cavity_.clear();
    std::size_t i = 0;
    for (const Circle& reach : reaches_) {
      Point way = point - reach.centre;
      if (reach.radius_sq > dot(way, way) && (!is_flat(i) || box_holds(corners_[i], point))) [[unlikely]]
        cavity_.push_back(std::size_t{i});
      ++i;
    }
  }

  void find_rim() {
    rim_.clear();
    for (std::size_t triangle : cavity_)
      for (TriangleEdge edge : edges_of(corners_[triangle])) rim_.push_back(edge);
    counts_.start_anew(rim_.size());
    for (TriangleEdge edge : rim_) ++counts_[edge];
    std::erase_if(rim_, [this](TriangleEdge edge) { return counts_[edge] != 1; });
  }

  /// Where many samples lie nearly on one circle, the slack lets triangles into the cavity that the point
  /// can't see. Joined to their edges it would make triangles that lie over others. False when there are
  /// none.
  bool spare_hidden_triangles(Point point) {
    auto faces_away = [&](TriangleEdge edge) {
      constexpr double rounding = 1e-6;
      return cross(points_[edge[1]] - points_[edge[0]], point - points_[edge[0]]) < -rounding;
    };
    if (std::ranges::none_of(rim_, faces_away)) return false;
    work_ += work_of_new_triangle * cavity_.size();
    std::erase_if(cavity_, [&](std::size_t triangle) {
      return std::ranges::any_of(edges_of(corners_[triangle]),
                                 [&](TriangleEdge edge) { return faces_away(edge) && counts_[edge] == 1; });
    });
    return true;
  }

  void remove_cavity() {
    for (auto triangle = cavity_.rbegin(); triangle != cavity_.rend(); ++triangle) {
      reaches_[*triangle] = reaches_.back();
      corners_[*triangle] = corners_.back();
      reaches_.pop_back();
      corners_.pop_back();
    }
  }

  std::vector<Point> points_;  // the samples, then the corners of a triangle round them all
  std::size_t samples_;
  std::vector<Corners> corners_;  // of each triangle
  std::vector<Circle> reaches_;   // of each triangle; endless for a flat one, whose box decides
  std::vector<std::size_t> cavity_;
  std::vector<TriangleEdge> rim_;
  EdgeCounts counts_;
  std::size_t work_ = 0;
};

/// False when there would be too many samples.
bool sample_rings(std::span<const Ring> rings, Triangulation& mesh) {
  for (std::size_t r = 0; r < rings.size(); ++r) {
    const Ring& ring = rings[r];
    if (ring.size() < 3 || std::abs(signed_area(ring)) < outline_sample_step * outline_sample_step) continue;
    std::size_t first = mesh.points.size();
    for (std::size_t k = 0; k < ring.size(); ++k) {
      Point way = ring[(k + 1) % ring.size()] - ring[k];
      std::size_t pieces = count_pieces(length(way), outline_sample_step);
      if (mesh.points.size() + pieces > most_samples) return false;
      for (std::size_t i = 0; i < pieces; ++i)
        mesh.points.push_back(ring[k] + static_cast<double>(i) / static_cast<double>(pieces) * way);
    }
    std::size_t count = mesh.points.size() - first;
    for (std::size_t i = 0; i < count; ++i) mesh.origins.push_back({r, i, count});
  }
  return true;
}

void link_neighbours(Triangulation& mesh) {
  std::vector<std::tuple<std::uint64_t, std::size_t, std::size_t>> chords;  // edge, triangle, slot
  for (std::size_t triangle = 0; triangle < mesh.triangles.size(); ++triangle) {
    for (std::size_t slot = 0; slot < 3; ++slot) {
      TriangleEdge edge = mesh.triangles[triangle].edge(slot);
      bool is_outline = mesh.along_ring(edge[0], 1) == edge[1] || mesh.along_ring(edge[1], 1) == edge[0];
      if (!is_outline) chords.emplace_back(key_of(edge), triangle, slot);
    }
  }
  std::sort(chords.begin(), chords.end());
  for (std::size_t first = 0, end = 0; first < chords.size(); first = end) {
    auto [key, one, one_slot] = chords[first];
    while (end < chords.size() && std::get<0>(chords[end]) == key) ++end;
    if (end - first != 2) continue;
    auto [same_key, other, other_slot] = chords[first + 1];
    mesh.triangles[one].neighbours[one_slot] = other;
    mesh.triangles[other].neighbours[other_slot] = one;
  }
}

}  // namespace

std::size_t Triangle::links() const {
  return 3 - static_cast<std::size_t>(std::count(neighbours.begin(), neighbours.end(), std::nullopt));
}

std::optional<std::size_t> Triangle::slot_to(std::size_t neighbour) const {
  for (std::size_t slot = 0; slot < 3; ++slot)
    if (neighbours[slot] == neighbour) return slot;
  return std::nullopt;
}

std::optional<std::size_t> Triangle::first_slot(std::optional<std::size_t> except_to) const {
  for (std::size_t slot = 0; slot < 3; ++slot)
    if (neighbours[slot] && neighbours[slot] != except_to) return slot;
  return std::nullopt;
}

Point Triangulation::centroid(std::size_t triangle) const {
  const Corners& corners = triangles[triangle].corners;
  return (points[corners[0]] + points[corners[1]] + points[corners[2]]) / 3;
}

std::size_t Triangulation::along_ring(std::size_t vertex, std::size_t steps) const {
  const VertexOrigin& origin = origins[vertex];
  return vertex - origin.index + (origin.index + steps) % origin.ring_len;
}

Triangulation triangulate_rings(std::span<const Ring> rings) {
  Triangulation mesh;
  if (!sample_rings(rings, mesh)) return {};
  if (mesh.points.size() < 3) return mesh;

  WindingIndex inside(rings, FillRule::EvenOdd);
  for (const Corners& corners : DelaunayBuilder(mesh.points).build()) {
    mesh.triangles.push_back({.corners = corners});
    if (!inside.contains(mesh.centroid(mesh.triangles.size() - 1))) mesh.triangles.pop_back();
  }
  link_neighbours(mesh);
  return mesh;
}

}  // namespace purnel
