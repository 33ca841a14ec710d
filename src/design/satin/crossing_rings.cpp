#include "design/satin/crossing_rings.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "base/budget.h"
#include "base/disjoint_sets.h"
#include "base/numbers.h"
#include "geom/polygons/nesting.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "geom/segment.h"
#include "stitch/satin/rails/ring_groups.h"

namespace purnel {

namespace {

/// Lines that miss each other by a hair leave slits and specks where they cross, which nobody drew.
constexpr double thinnest_united = 1;

struct Edge {
  Point from;
  Point to;
  std::size_t ring = 0;
  std::size_t index = 0;

  double left() const { return std::min(from.x, to.x); }
  double right() const { return std::max(from.x, to.x); }
};

/// Where most edges lie flat, as in a hatching, x and y change places: fewer then stand side by side.
std::vector<Edge> edges_from_left(const Shape& rings) {
  std::vector<Edge> edges;
  double flatness = 0;
  for (std::size_t i = 0; i < rings.size(); ++i) {
    const Ring& ring = rings[i];
    for (std::size_t k = 0; ring.size() >= 3 && k < ring.size(); ++k) {
      const Edge& edge = edges.emplace_back(ring[k], ring[(k + 1) % ring.size()], i, k);
      flatness += std::abs(edge.to.x - edge.from.x) - std::abs(edge.to.y - edge.from.y);
    }
  }
  if (flatness > 0) {
    for (Edge& edge : edges)
      edge = {{edge.from.y, edge.from.x}, {edge.to.y, edge.to.x}, edge.ring, edge.index};
  }
  std::stable_sort(edges.begin(), edges.end(),
                   [](const Edge& a, const Edge& b) { return total_less(a.left(), b.left()); });
  return edges;
}

bool lies_apart_in_y(const Edge& a, const Edge& b) {
  return std::min(a.from.y, a.to.y) > std::max(b.from.y, b.to.y) ||
         std::min(b.from.y, b.to.y) > std::max(a.from.y, a.to.y);
}

bool are_neighbours(const Edge& a, const Edge& b, const Shape& rings) {
  std::size_t count = rings[a.ring].size();
  return a.ring == b.ring && ((a.index + 1) % count == b.index || (b.index + 1) % count == a.index);
}

/// `visit(ring, ring)` for every two edges that cross.
template <class Visit>
void for_each_crossing(const Shape& rings, Visit&& visit) {
  std::vector<Edge> edges = edges_from_left(rings);
  for (std::size_t i = 0; i < edges.size(); ++i) {
    const Edge& a = edges[i];
    for (std::size_t k = i + 1; k < edges.size() && !(a.right() < edges[k].left()); ++k) {
      const Edge& b = edges[k];
      if (lies_apart_in_y(a, b) || are_neighbours(a, b, rings)) continue;
      if (cross_properly({a.from, a.to}, {b.from, b.to})) visit(a.ring, b.ring);
    }
  }
}

/// The outline of what rings that cross cover. Empty where that is nothing to sew along: slits alone, or the
/// thousands of holes in a net of bars, each of which would be a cut.
Shape united_rings(const Shape& crossing, FillRule rule) {
  constexpr std::size_t most_rings = 5000;
  constexpr double part_of_budget = 0.1;
  Shape united;
  double steps = 0;
  {
    Budget effort = Budget::trial(part_of_budget);
    try {
      united = normalize_shape(crossing, rule);
    } catch (const OverBudget&) {
    }
    steps = effort.spent();
  }
  spend(steps);
  std::erase_if(united, [](const Ring& ring) { return band_width({&ring, 1}) < thinnest_united; });
  if (united.size() > std::max(most_rings, crossing.size())) united.clear();
  return united;
}

/// Unites the rings that cross and tells which ones do.
std::vector<char> find_crossings(const Shape& rings, DisjointSets& sets) {
  std::vector<char> crosses(rings.size());
  for_each_crossing(rings, [&](std::size_t a, std::size_t b) {
    sets.unite(a, b);
    crosses[a] = crosses[b] = true;
  });
  return crosses;
}

void unite_nested(const Shape& rings, DisjointSets& sets) {
  RingNesting around = rings_around(rings);
  for (std::size_t i = 0; i < rings.size(); ++i)
    for (std::size_t outer : around[i]) sets.unite(i, outer);
}

}  // namespace

SortedRings sort_out_crossing_rings(const Shape& rings) {
  DisjointSets sets(rings.size());
  std::vector<char> crosses = find_crossings(rings, sets);
  if (std::find(crosses.begin(), crosses.end(), true) == crosses.end()) return {rings, {}};

  unite_nested(rings, sets);
  std::vector<char> is_crossing_set(rings.size());
  for (std::size_t i = 0; i < rings.size(); ++i)
    if (crosses[i]) is_crossing_set[sets.first_of(i)] = true;

  SortedRings sorted;
  constexpr std::size_t none = static_cast<std::size_t>(-1);
  std::vector<std::size_t> group_of(rings.size(), none);
  for (std::size_t i = 0; i < rings.size(); ++i) {
    std::size_t set = sets.first_of(i);
    if (!is_crossing_set[set]) {
      sorted.plain.push_back(rings[i]);
      continue;
    }
    if (group_of[set] == none) {
      group_of[set] = sorted.crossing.size();
      sorted.crossing.emplace_back();
    }
    sorted.crossing[group_of[set]].push_back(rings[i]);
  }
  return sorted;
}

Shape rings_that_bound(const Shape& plain, FillRule rule) {
  if (rule == FillRule::EvenOdd) return plain;
  std::vector<int> senses;
  for (const Ring& ring : plain) senses.push_back(signed_area(ring) < 0 ? -1 : 1);
  RingNesting around = rings_around(plain);
  Shape bounding;
  for (std::size_t i = 0; i < plain.size(); ++i) {
    int winding_outside = 0;
    for (std::size_t outer : around[i]) winding_outside += senses[outer];
    if (winding_outside == 0 || winding_outside + senses[i] == 0) bounding.push_back(plain[i]);
  }
  return bounding;
}

Shape edge_of_shape(const Shape& rings, FillRule rule) {
  SortedRings sorted = sort_out_crossing_rings(rings);
  Shape edge = rings_that_bound(sorted.plain, rule);
  for (const Shape& group : sorted.crossing) {
    Shape united = united_rings(group, rule);
    if (united.empty()) united = group;
    std::ranges::move(united, std::back_inserter(edge));
  }
  return edge;
}

std::optional<std::vector<Shape>> drawn_strokes(const Shape& crossing, const Shape& united) {
  RingNesting around = rings_around(crossing);
  for_each_crossing(crossing, [&around](std::size_t a, std::size_t b) {
    std::erase(around[a], b);
    std::erase(around[b], a);
  });
  std::vector<Shape> strokes = group_rings_into_shapes(crossing, around);

  std::vector<FilledShape> filled;
  for (const Shape& stroke : strokes) filled.push_back({stroke, FillRule::EvenOdd});
  Shape covered = union_filled_shapes(filled);
  double wrong = shape_area(subtract_shapes(covered, FillRule::NonZero, united)) +
                 shape_area(subtract_shapes(united, FillRule::NonZero, covered));
  constexpr double rounding = 1;
  return wrong <= rounding ? std::optional(std::move(strokes)) : std::nullopt;
}

}  // namespace purnel
