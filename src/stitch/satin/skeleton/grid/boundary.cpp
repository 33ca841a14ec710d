/*
 * Lists a shape's edges ring by ring and finds the nearest one a ray meets; the probe's edge
 * numbers index this list directly, so its order must match theirs.
 */
#include "stitch/satin/skeleton/grid/boundary.h"

#include <algorithm>

namespace purnel {

std::vector<RingEdge> ring_edges(const Shape& rings) {
  std::vector<RingEdge> edges;
  for (std::size_t r = 0; r < rings.size(); ++r) {
    const Ring& ring = rings[r];
    for (std::size_t i = 0; i < ring.size(); ++i)
      edges.push_back({ring[i], ring[(i + 1) % ring.size()], r, i});
  }
  return edges;
}

std::optional<BoundaryPoint> Boundary::cast_ray(Point origin, Point direction, double reach) const {
  constexpr double own_edge = 0.001;
  std::optional<BoundaryPoint> hit;
  probe_.edges().near_ray(origin, direction, reach, [&](std::size_t i) {
    const RingEdge& edge = edges_[i];
    std::optional<RayCrossing> crossing = ray_crossing(origin, direction, edge.from, edge.to);
    if (!crossing || !crossing->is_on_edge() || !(crossing->along_ray > own_edge)) return;
    // Each hit shortens `reach`, so with 10 and edges at 5 and 3 it becomes 5, then 3. Only the
    // first hit may lie exactly at it.
    if (hit ? crossing->along_ray >= reach : crossing->along_ray > reach) return;
    reach = crossing->along_ray;
    hit = edge.at(std::clamp(crossing->on_edge, 0.0, 1.0));
  });
  return hit;
}

}  // namespace purnel
