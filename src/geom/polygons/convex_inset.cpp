#include "geom/polygons/convex_inset.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "base/budget.h"
#include "geom/angles.h"
#include "geom/ring.h"

namespace purnel {

namespace {

/// The sine of a turn below which nobody can tell where two edges meet.
constexpr double least_turn = 1e-6;

/// Differences below this come from rounding.
constexpr double no_length = 1e-4;

}  // namespace

std::optional<ConvexInset> ConvexInset::of(const Ring& ring) {
  if (ring.size() < 3) return std::nullopt;
  ConvexInset inset;
  inset.way_round_ = signed_area(ring) > 0 ? 1 : -1;
  Point before = unit(ring.front() - ring.back());
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Point along = unit(ring[(i + 1) % ring.size()] - ring[i]);
    if (!(inset.way_round_ * cross(before, along) > least_turn)) return std::nullopt;
    Point inwards = inset.way_round_ * left_of(along);
    inset.edges_.push_back({inwards, dot(ring[i], inwards)});
    before = along;
  }
  return inset;
}

Ring ConvexInset::shrunk_by(double depth) const {
  spend(static_cast<double>(edges_.size()) * steps_per_point);
  auto corner = [depth](const Edge& a, const Edge& b) {
    return ((b.level + depth) * left_of(a.inwards) - (a.level + depth) * left_of(b.inwards)) /
           cross(a.inwards, b.inwards);
  };

  // Round and round, the edge in question being the second one, until all have passed in a row.
  std::deque<Edge> edges(edges_.begin(), edges_.end());
  for (std::size_t passed = 0; passed < edges.size();) {
    Edge before = edges[0], edge = edges[1], after = edges[2];
    double size = way_round_ * cross(corner(edge, after) - corner(before, edge), edge.inwards);
    if (size > no_length) {
      edges.pop_front();
      edges.push_back(before);
      ++passed;
      continue;
    }
    // Neighbours that don't close in on each other leave no room at all.
    if (!(way_round_ * cross(before.inwards, after.inwards) > least_turn)) return {};
    edges.erase(edges.begin() + 1);
    edges.push_front(edges.back());  // the edge before it has a new neighbour, and is next
    edges.pop_back();
    passed = 0;
  }

  Ring ring;
  ring.reserve(edges.size());
  for (std::size_t i = 0; i < edges.size(); ++i)
    ring.push_back(corner(edges[i], edges[(i + 1) % edges.size()]));
  auto lies_before = [](Point a, Point b) { return std::abs(a.x - b.x) < no_length ? a.y < b.y : a.x < b.x; };
  std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), lies_before), ring.end());
  return ring;
}

}  // namespace purnel
