/*
 * Tells inside from outside by adding up signed crossings of the edges at greater x than the
 * point. The plain functions walk through every edge, while the index files the edges by height
 * and asks one band. Both use the same crossing test and fill rule.
 */
#include "geom/winding.h"

#include "geom/box.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

/// What one edge adds to the winding number of a point. Every inside test of the program comes down to this.
int crossing(Point from, Point to, Point p) {
  double side = (to.x - from.x) * (p.y - from.y) - (p.x - from.x) * (to.y - from.y);
  // Half-open heights count a corner shared by two rising edges once, and level edges not at all.
  // In a square from (0,0) to (2,2), the point (1,1) gets 1 from the edge rising at x = 2 and 0
  // from the one falling at x = 0.
  if (from.y <= p.y && p.y < to.y) return side > 0 ? 1 : 0;
  if (to.y <= p.y && p.y < from.y) return side < 0 ? -1 : 0;
  return 0;
}

}  // namespace

int winding_number(const Ring& ring, Point point) {
  if (ring.size() < 3) return 0;
  int winding = crossing(ring.back(), ring.front(), point);
  for (std::size_t i = 1; i < ring.size(); ++i) winding += crossing(ring[i - 1], ring[i], point);
  return winding;
}

bool shape_contains(std::span<const Ring> rings, FillRule rule, Point point) {
  int winding = 0;
  for (const Ring& ring : rings) winding += winding_number(ring, point);
  return is_inside(winding, rule);
}

bool segment_inside_shape(std::span<const Ring> rings, FillRule rule, Point a, Point b, double step) {
  std::size_t count = count_pieces(distance(a, b), step);
  // A segment of a single piece has no inner sample and passes untested.
  for (std::size_t k = 1; k < count; ++k) {
    double t = static_cast<double>(k) / static_cast<double>(count);
    if (!shape_contains(rings, rule, a + t * (b - a))) return false;
  }
  return true;
}

WindingIndex::WindingIndex(std::span<const Ring> rings, FillRule rule) : rule_(rule) {
  std::vector<Edge> edges;
  for (const Ring& ring : rings) {
    box_ = box_around(box_, box_around(ring));
    if (ring.size() < 3) continue;
    Point from = ring.back();
    for (Point to : ring) {
      // Level edges add nothing to a crossing sum, but `from` must still move on past them.
      if (from.y < to.y || from.y > to.y) edges.push_back({from, to});
      from = to;
    }
  }

  bands_ = Bands<Edge>(edges, box_.min.y, box_.max.y);
}

bool WindingIndex::contains(Point point) const {
  if (!holds(box_, point)) return false;
  int winding = 0;
  for (const Edge& edge : bands_.at(point.y)) winding += crossing(edge.from, edge.to, point);
  return is_inside(winding, rule_);
}

}  // namespace purnel
