#include "tracer/centre_lines/simplify_graph.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "geom/arc_length.h"

namespace purnel {
namespace {

constexpr int most_cycles = 32;
/// Directions whose dot product is below this go on from each other within 25°.
constexpr double straight_on = -0.9063077870366499;

struct EdgeEnd {
  std::size_t edge = 0;
  bool is_start = false;
};

using EndsByNode = std::vector<std::vector<EdgeEnd>>;

EndsByNode node_edge_ends(const CentreLineGraph& graph) {
  EndsByNode ends(graph.nodes.size());
  for (std::size_t i = 0; i < graph.edges.size(); ++i) {
    if (graph.edges[i].start) ends.at(*graph.edges[i].start).push_back({i, true});
    if (graph.edges[i].end) ends.at(*graph.edges[i].end).push_back({i, false});
  }
  return ends;
}

/// Length and index of the edges with a node at both ends, the shortest first.
std::vector<std::pair<double, std::size_t>> links_by_length(const CentreLineGraph& graph) {
  std::vector<std::pair<double, std::size_t>> links;
  for (std::size_t i = 0; i < graph.edges.size(); ++i) {
    if (graph.edges[i].start && graph.edges[i].end) links.push_back({graph.edges[i].length(), i});
  }
  std::ranges::sort(links);
  return links;
}

/// A step removes an edge by emptying it, so that indices hold until it is done. Tells whether any went.
bool drop_emptied_edges(CentreLineGraph& graph) {
  return std::erase_if(graph.edges, [](const CentreLineEdge& edge) { return edge.points.empty(); }) > 0;
}

/// Degrees fall as spurs go, so a junction always keeps two branches.
bool prune_spurs(CentreLineGraph& graph, std::optional<double> line_width) {
  std::vector<std::size_t> degrees = node_degrees(graph);
  auto is_spur = [&](std::size_t leaf, std::size_t root, double length) {
    const double radius = graph.nodes[root].radius;
    if (leaf == root) return length < 2 * radius + 2;
    if (degrees[leaf] != 1 || degrees[root] < 3) return false;
    // A spur towards a corner ends in a point, the bar of a "t" in one as wide as itself.
    if (!line_width) return length + 2 * graph.nodes[leaf].radius < 1.3 * radius + 3;
    return length < radius + std::fmax(std::fmin(radius, *line_width / 2), 2);
  };
  for (auto [length, index] : links_by_length(graph)) {
    const std::size_t start = *graph.edges[index].start, end = *graph.edges[index].end;
    if (!is_spur(start, end, length) && !is_spur(end, start, length)) continue;
    --degrees[start];
    --degrees[end];
    graph.edges[index] = {};
  }
  return drop_emptied_edges(graph);
}

/// In which directions a node's edges have gone after `reach`, but for loops and one other edge.
std::vector<Point> branch_directions(const CentreLineGraph& graph, const EndsByNode& ends,
                                     std::size_t excluded, double reach, std::size_t node) {
  std::vector<Point> directions;
  for (EdgeEnd end : ends[node]) {
    const CentreLineEdge& edge = graph.edges[end.edge];
    if (end.edge == excluded || edge.start == edge.end) continue;
    const Point ahead = end.is_start ? polyline_point_at(edge.points, reach)
                                     : polyline_point_at(reversed_polyline(edge.points), reach);
    const Point direction = unit(ahead - graph.nodes[node].position);
    if (direction != Point{}) directions.push_back(direction);
  }
  return directions;
}

/// Whether the junctions at an edge's ends overlap, or are the two forks that strokes make when they cross at
/// a flat angle.
bool lies_within_a_crossing(const CentreLineGraph& graph, const EndsByNode& ends, std::size_t link,
                            double length) {
  const std::size_t start = *graph.edges[link].start, end = *graph.edges[link].end;
  if (length < graph.nodes[start].radius + graph.nodes[end].radius + 2) return true;
  const double radius = std::fmax(graph.nodes[start].radius, graph.nodes[end].radius);
  if (ends[start].size() != 3 || ends[end].size() != 3 || length > 8 * radius + 6) return false;
  const std::vector<Point> here = branch_directions(graph, ends, link, 3 * radius + 4, start);
  const std::vector<Point> there = branch_directions(graph, ends, link, 3 * radius + 4, end);
  if (here.size() != 2 || there.size() != 2) return false;
  auto goes_on = [&](std::size_t from, std::size_t to) { return dot(here[from], there[to]) < straight_on; };
  return (goes_on(0, 0) && goes_on(1, 1)) || (goes_on(0, 1) && goes_on(1, 0));
}

void collapse_edge(CentreLineGraph& graph, const EndsByNode& ends, std::size_t link) {
  const CentreLineEdge gone = std::exchange(graph.edges[link], {});
  CentreLineNode& kept = graph.nodes[*gone.start];
  kept = {gone.points[gone.points.size() / 2], std::fmax(kept.radius, graph.nodes[*gone.end].radius)};
  for (std::size_t node : {*gone.start, *gone.end}) {
    for (EdgeEnd end : ends[node]) {
      if (end.edge == link) continue;
      CentreLineEdge& edge = graph.edges[end.edge];
      (end.is_start ? edge.start : edge.end) = gone.start;
      (end.is_start ? edge.points.front() : edge.points.back()) = kept.position;
    }
  }
}

/// Passes by those that have `merged`, and adds to them.
bool collapse_junctions(CentreLineGraph& graph, std::vector<bool>& merged) {
  const EndsByNode ends = node_edge_ends(graph);
  auto is_free_junction = [&](std::size_t node) { return !merged[node] && ends[node].size() >= 3; };
  std::vector<std::size_t> collapsing;
  for (auto [length, link] : links_by_length(graph)) {
    const std::size_t start = *graph.edges[link].start, end = *graph.edges[link].end;
    if (start == end || !is_free_junction(start) || !is_free_junction(end)) continue;
    if (!lies_within_a_crossing(graph, ends, link, length)) continue;
    merged[start] = merged[end] = true;
    collapsing.push_back(link);
  }
  for (std::size_t link : collapsing) collapse_edge(graph, ends, link);
  return drop_emptied_edges(graph);
}

void close_edge(CentreLineEdge& edge) {
  edge.points.pop_back();
  edge.start = edge.end = std::nullopt;
  edge.closed = edge.points.size() > 2;
}

void reverse_edge(CentreLineEdge& edge) {
  std::ranges::reverse(edge.points);
  std::swap(edge.start, edge.end);
}

/// The first edge takes in the second.
void join_edges(CentreLineGraph& graph, EndsByNode& ends, EdgeEnd first, EdgeEnd second) {
  CentreLineEdge& joined = graph.edges[first.edge];
  CentreLineEdge rest = std::exchange(graph.edges[second.edge], {});
  if (first.is_start) reverse_edge(joined);
  if (!second.is_start) reverse_edge(rest);
  joined.points.insert(joined.points.end(), rest.points.begin() + 1, rest.points.end());
  joined.end = rest.end;

  auto is_outdated = [&](EdgeEnd end) { return end.edge == first.edge || end.edge == second.edge; };
  if (joined.start) std::erase_if(ends[*joined.start], is_outdated);
  if (joined.end) std::erase_if(ends[*joined.end], is_outdated);
  if (joined.start) ends[*joined.start].push_back({first.edge, true});
  if (joined.end) ends[*joined.end].push_back({first.edge, false});
}

bool join_through_nodes(CentreLineGraph& graph) {
  EndsByNode ends = node_edge_ends(graph);
  bool changed = false;
  for (const std::vector<EdgeEnd>& meeting : ends) {
    if (meeting.size() != 2) continue;
    if (meeting[0].edge == meeting[1].edge) {
      close_edge(graph.edges[meeting[0].edge]);
    } else {
      join_edges(graph, ends, meeting[0], meeting[1]);
    }
    changed = true;
  }
  drop_emptied_edges(graph);
  return changed;
}

}  // namespace

void simplify_graph(CentreLineGraph& graph, std::optional<double> line_width) {
  std::vector<bool> merged(graph.nodes.size());
  for (int cycle = 0; cycle < most_cycles; ++cycle) {
    // In a pen drawing's dense nets, one that merges in every cycle would wander off with all its lines.
    if (line_width) merged.assign(graph.nodes.size(), false);
    const bool pruned = prune_spurs(graph, line_width);
    const bool collapsed = collapse_junctions(graph, merged);
    const bool joined = join_through_nodes(graph);
    if (!pruned && !collapsed && !joined) return;
  }
}

std::optional<CentreLineGraph> build_centre_line_graph(BoxMask mask, const DistanceOfCell& distance_of,
                                                       std::optional<double> line_width) {
  thin_mask(mask);
  std::optional<CentreLineGraph> graph = graph_of_skeleton(mask, distance_of);
  if (graph) simplify_graph(*graph, line_width);
  return graph;
}

}  // namespace purnel
