#include "tracer/centre_lines/line_graph.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <utility>

#include "geom/polyline.h"
#include "geom/rasters/thinning.h"
#include "geom/ring.h"

namespace purnel {
namespace {

constexpr std::size_t most_nodes_or_edges = 200'000;
constexpr std::size_t most_clean_up_passes = 4;

/// Guo and Hall's rules. Those of the satin skeleton would eat a slanted line two pixels thick from its ends,
/// and pictures are full of such lines.
constexpr bool may_be_peeled(unsigned mask, bool first_pass) {
  auto has = [mask](int k) { return has_neighbour(mask, k); };
  int pairs_before_sides = 0, pairs_after_sides = 0;
  for (int side = 0; side < 8; side += 2) {
    pairs_before_sides += has(side + 7) || has(side);
    pairs_after_sides += has(side) || has(side + 1);
  }
  const int pairs = std::min(pairs_before_sides, pairs_after_sides);
  const int kept_side = first_pass ? 6 : 2;
  const bool waits = has(kept_side) && (has(kept_side + 6) || has(kept_side + 7) || !has(kept_side + 1));
  return neighbour_groups(mask) == 1 && (pairs == 2 || pairs == 3) && !waits;
}

/// Reads the lines off a thinned mask. A cell with two neighbours lies on a line, one with a single
/// neighbour is an end, and cells with more make up junctions. (Satin has a reader of its own, whose comment
/// in `stitch/satin/skeleton/grid/skeleton_graph.cpp` says why.)
class SkeletonReader {
 public:
  SkeletonReader(const BoxMask& skeleton, const DistanceOfCell& distance_of)
      : skeleton_(skeleton),
        distance_of_(distance_of),
        cells_(set_cells(skeleton)),
        has_node_(skeleton.cells.size()),
        visited_(skeleton.cells.size()),
        node_of_(cells_.size()) {}

  std::optional<CentreLineGraph> read() && {
    for (auto step :
         {&SkeletonReader::find_node, &SkeletonReader::trace_edges, &SkeletonReader::trace_closed_loop}) {
      for (std::size_t cell : cells_) {
        (this->*step)(cell);
        if (std::max(graph_.nodes.size(), graph_.edges.size()) > most_nodes_or_edges) return std::nullopt;
      }
    }
    return std::move(graph_);
  }

 private:
  bool is_set(std::size_t cell) const { return skeleton_.cells[cell]; }
  int degree(std::size_t cell) const { return std::popcount(neighbour_mask(cell, skeleton_)); }
  std::size_t& node_of(std::size_t cell) {
    return node_of_[static_cast<std::size_t>(std::ranges::lower_bound(cells_, cell) - cells_.begin())];
  }

  /// The node stands where the part is thickest.
  void find_node(std::size_t seed) {
    if (has_node_[seed] || degree(seed) == 0 || degree(seed) == 2) return;
    std::vector<std::size_t> cluster = {seed};
    has_node_[seed] = true;
    for (std::size_t i = 0; degree(seed) >= 3 && i < cluster.size(); ++i) {
      for (std::size_t beside : neighbours_of(cluster[i], skeleton_)) {
        if (!is_set(beside) || has_node_[beside] || degree(beside) < 3) continue;
        has_node_[beside] = true;
        cluster.push_back(beside);
      }
    }
    for (std::size_t cell : cluster) node_of(cell) = graph_.nodes.size();
    const std::size_t deepest =
        std::ranges::min(cluster, {}, [&](std::size_t cell) { return std::pair(-distance_of_(cell), cell); });
    graph_.nodes.push_back(
        {skeleton_.centre(deepest), std::fmax(std::sqrt(double{distance_of_(deepest)}) - 0.5, 0.5)});
  }

  void trace_edges(std::size_t cell) {
    if (!has_node_[cell]) return;
    for (std::size_t beside : neighbours_of(cell, skeleton_)) {
      if (!is_set(beside) || visited_[beside]) continue;
      // Two nodes side by side would otherwise be linked from both.
      if (has_node_[beside] && (beside < cell || node_of(beside) == node_of(cell))) continue;
      CentreLineEdge edge = {node_of(cell), std::nullopt, {graph_.nodes[node_of(cell)].position}};
      const std::size_t last = walk(cell, beside, edge.points);
      if (has_node_[last]) {
        edge.end = node_of(last);
        edge.points.push_back(graph_.nodes[*edge.end].position);
      }
      graph_.edges.push_back(std::move(edge));
    }
  }

  /// Rings that no node reaches, such as the letter O.
  void trace_closed_loop(std::size_t cell) {
    if (has_node_[cell] || visited_[cell] || degree(cell) != 2) return;
    CentreLineEdge edge;
    const std::size_t last = walk(cell, cell, edge.points);
    edge.closed = edge.points.size() > 2 && std::ranges::count(neighbours_of(cell, skeleton_), last) > 0;
    graph_.edges.push_back(std::move(edge));
  }

  /// Appends the cells from `cell` on until there is no way on, or up to a node's cell. Tells where it
  /// stopped.
  std::size_t walk(std::size_t previous, std::size_t cell, Polyline& points) {
    while (!has_node_[cell]) {
      visited_[cell] = true;
      points.push_back(skeleton_.centre(cell));
      const std::array<std::size_t, 8> around = neighbours_of(cell, skeleton_);
      const auto next = std::ranges::find_if(around, [&](std::size_t beside) {
        return is_set(beside) && beside != previous && !visited_[beside];
      });
      if (next == around.end()) break;
      previous = std::exchange(cell, *next);
    }
    return cell;
  }

  const BoxMask& skeleton_;
  const DistanceOfCell& distance_of_;
  const std::vector<std::size_t> cells_;  // those that are set, rising
  std::vector<bool> has_node_;
  std::vector<bool> visited_;         // never a node's cell
  std::vector<std::size_t> node_of_;  // by the place in `cells_`, which are few among all
  CentreLineGraph graph_;
};

}  // namespace

double CentreLineEdge::length() const {
  return closed ? ring_length(points) : polyline_length(points);
}

std::vector<std::size_t> node_degrees(const CentreLineGraph& graph) {
  std::vector<std::size_t> degrees(graph.nodes.size());
  for (const CentreLineEdge& edge : graph.edges) {
    if (edge.start) ++degrees.at(*edge.start);
    if (edge.end) ++degrees.at(*edge.end);
  }
  return degrees;
}

void thin_mask(BoxMask& mask) {
  static constexpr PeelingRules rules = peeling_rules_of(may_be_peeled);
  peel(mask, rules, mask.columns + mask.rows);
  remove_simple_points(mask, 3, most_clean_up_passes);
}

std::optional<CentreLineGraph> graph_of_skeleton(const BoxMask& skeleton, const DistanceOfCell& distance_of) {
  return SkeletonReader(skeleton, distance_of).read();
}

}  // namespace purnel
