#include "geom/polygons/sweep_cost.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/budget.h"
#include "geom/angles.h"
#include "geom/polygons/loops.h"
#include "geom/segment.h"

namespace purnel {

namespace {

// As measured, with the sorting of the result into areas and holes.
constexpr double steps_per_edge = 40;
constexpr double steps_per_edge_passed = 1;
constexpr double steps_per_kept_crossing = 300;
constexpr double steps_per_dropped_crossing = 30;

/// Where an edge passes more than so many others, they no longer fit the processor's cache.
constexpr double edges_in_cache = 500;
constexpr double steps_per_cache_miss = 2;

/// So few edges can't take long, however they lie.
constexpr std::size_t few_edges = 100;

/// From their low ends to their high ones, the lowest first.
std::vector<Segment> rising_edges(const ClipperLib::Paths& subject, const ClipperLib::Paths& clip) {
  std::vector<Segment> edges;
  for (const ClipperLib::Paths* paths : {&subject, &clip}) {
    for (const ClipperLib::Path& path : *paths) {
      for (std::size_t i = 0; i < path.size(); ++i) {
        Point from = to_point(path[i]), to = to_point(path[i + 1 < path.size() ? i + 1 : 0]);
        edges.push_back(from.y <= to.y ? Segment{from, to} : Segment{to, from});
      }
    }
  }
  std::ranges::sort(edges, {}, [](const Segment& edge) { return edge.from.y; });
  return edges;
}

/// Edges that only touch count too: many in one point are sorted out pair by pair.
bool meet(const Segment& a, const Segment& b) {
  if (std::max(a.from.x, a.to.x) < std::min(b.from.x, b.to.x)) return false;
  if (std::max(b.from.x, b.to.x) < std::min(a.from.x, a.to.x)) return false;
  auto straddles = [](const Segment& one, const Segment& other) {
    Point along = other.to - other.from;
    return cross(along, one.from - other.from) * cross(along, one.to - other.from) <= 0;
  };
  return straddles(a, b) && straddles(b, a);
}

void spend_on_edges(const ClipperLib::Paths& subject, const ClipperLib::Paths& clip,
                    double steps_per_crossing) {
  std::size_t count = 0;
  for (const ClipperLib::Paths* paths : {&subject, &clip}) {
    for (const ClipperLib::Path& path : *paths) count += path.size();
  }
  spend(steps_per_edge * static_cast<double>(count));
  if (count <= few_edges) return;

  std::vector<Segment> edges = rising_edges(subject, clip);
  for (std::size_t i = 0; i < edges.size(); ++i) {
    double passed = 0, crossings = 0;
    for (std::size_t k = i + 1; k < edges.size() && edges[k].from.y < edges[i].to.y; ++k) {
      ++passed;
      crossings += meet(edges[i], edges[k]);
    }
    double passing =
        passed * steps_per_edge_passed + std::max(passed - edges_in_cache, 0.0) * steps_per_cache_miss;
    // An edge also meets its neighbour in the ring, which is no crossing.
    spend(passing + std::max(crossings - 1, 0.0) * steps_per_crossing);
  }
}

/// What the library makes of a ring before it sweeps: every edge is moved outwards, and where moved edges
/// overlap they are linked by way of their old corner.
ClipperLib::Path moved_ring(const ClipperLib::Path& ring, double distance) {
  constexpr double sharpest = 0.12;  // beyond that a corner's point is cut off
  ClipperLib::Path moved;
  auto add = [&moved](Point p) { moved.emplace_back(std::llround(p.x), std::llround(p.y)); };
  Point corner = to_point(ring.back()), in = unit(corner - to_point(ring[ring.size() - 2]));
  for (const ClipperLib::IntPoint& next : ring) {
    Point out = unit(to_point(next) - corner);
    if (cross(in, out) * distance < 0) {
      add(corner - distance * left_of(in));
      add(corner);
      add(corner - distance * left_of(out));
    } else {
      add(corner - distance * left_of(in + out) / std::max(1 + dot(in, out), sharpest));
    }
    corner = to_point(next);
    in = out;
  }
  return moved;
}

}  // namespace

void spend_on_sweep(const ClipperLib::Paths& subject, const ClipperLib::Paths& clip) {
  spend_on_edges(subject, clip, steps_per_kept_crossing);
}

void spend_on_sweep_of_tangle(const ClipperLib::Paths& rings) {
  spend_on_edges(rings, {}, steps_per_dropped_crossing);
}

void spend_on_offset(const ClipperLib::Paths& areas, double distance) {
  ClipperLib::Paths moved;
  for (const ClipperLib::Path& ring : areas) {
    if (ring.size() >= 3) moved.push_back(moved_ring(ring, distance));
  }
  spend_on_sweep_of_tangle(moved);
}

}  // namespace purnel
