#include "design/satin/crossing_rings.h"

#include <algorithm>
#include <cstddef>
#include <numeric>

#include "base/numbers.h"
#include "geom/nesting.h"

namespace purnel {

namespace {

/// Which rings belong together.
class RingSets {
 public:
  explicit RingSets(std::size_t count) : parent_(count) { std::iota(parent_.begin(), parent_.end(), 0); }

  std::size_t set_of(std::size_t ring) {
    while (parent_[ring] != ring) ring = parent_[ring] = parent_[parent_[ring]];
    return ring;
  }

  void unite(std::size_t a, std::size_t b) { parent_[set_of(a)] = set_of(b); }

 private:
  std::vector<std::size_t> parent_;
};

struct Edge {
  Point from;
  Point to;
  std::size_t ring = 0;
  std::size_t index = 0;

  double left() const { return std::min(from.x, to.x); }
  double right() const { return std::max(from.x, to.x); }
};

std::vector<Edge> edges_from_left(const Shape& rings) {
  std::vector<Edge> edges;
  for (std::size_t i = 0; i < rings.size(); ++i) {
    const Ring& ring = rings[i];
    for (std::size_t k = 0; ring.size() >= 3 && k < ring.size(); ++k)
      edges.push_back({ring[k], ring[(k + 1) % ring.size()], i, k});
  }
  std::stable_sort(edges.begin(), edges.end(),
                   [](const Edge& a, const Edge& b) { return total_less(a.left(), b.left()); });
  return edges;
}

bool lies_apart_in_y(const Edge& a, const Edge& b) {
  return std::min(a.from.y, a.to.y) > std::max(b.from.y, b.to.y) ||
         std::min(b.from.y, b.to.y) > std::max(a.from.y, a.to.y);
}

/// Whether the edge's ends lie on different sides of the line through the other one.
bool straddles(const Edge& edge, const Edge& line) {
  Point along = line.to - line.from;
  return cross(along, edge.from - line.from) * cross(along, edge.to - line.from) < 0;
}

bool are_neighbours(const Edge& a, const Edge& b, const Shape& rings) {
  std::size_t count = rings[a.ring].size();
  return a.ring == b.ring && ((a.index + 1) % count == b.index || (b.index + 1) % count == a.index);
}

/// Unites the rings that cross and tells which ones do.
std::vector<char> find_crossings(const Shape& rings, RingSets& sets) {
  std::vector<char> crosses(rings.size());
  std::vector<Edge> edges = edges_from_left(rings);
  for (std::size_t i = 0; i < edges.size(); ++i) {
    const Edge& a = edges[i];
    for (std::size_t k = i + 1; k < edges.size() && !(a.right() < edges[k].left()); ++k) {
      const Edge& b = edges[k];
      if (lies_apart_in_y(a, b) || are_neighbours(a, b, rings)) continue;
      if (!straddles(a, b) || !straddles(b, a)) continue;
      sets.unite(a.ring, b.ring);
      crosses[a.ring] = crosses[b.ring] = true;
    }
  }
  return crosses;
}

void unite_nested(const Shape& rings, RingSets& sets) {
  std::vector<std::vector<std::size_t>> around = rings_around(rings);
  for (std::size_t i = 0; i < rings.size(); ++i)
    for (std::size_t outer : around[i]) sets.unite(i, outer);
}

}  // namespace

SortedRings sort_out_crossing_rings(const Shape& rings) {
  RingSets sets(rings.size());
  std::vector<char> crosses = find_crossings(rings, sets);
  if (std::find(crosses.begin(), crosses.end(), true) == crosses.end()) return {rings, {}};

  unite_nested(rings, sets);
  std::vector<char> is_crossing_set(rings.size());
  for (std::size_t i = 0; i < rings.size(); ++i)
    if (crosses[i]) is_crossing_set[sets.set_of(i)] = true;

  SortedRings sorted;
  constexpr std::size_t none = static_cast<std::size_t>(-1);
  std::vector<std::size_t> group_of(rings.size(), none);
  for (std::size_t i = 0; i < rings.size(); ++i) {
    std::size_t set = sets.set_of(i);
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

}  // namespace purnel
