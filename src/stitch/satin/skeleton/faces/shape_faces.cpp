#include "stitch/satin/skeleton/faces/shape_faces.h"

#include <algorithm>
#include <limits>
#include <numbers>
#include <tuple>
#include <utility>

#include "geom/angles.h"
#include "geom/ring.h"
#include "geom/segment.h"
#include "geom/winding.h"

namespace purnel {

namespace {

constexpr std::size_t no_node = std::numeric_limits<std::size_t>::max();

bool ring_contains(const Ring& ring, Point point) {
  return is_inside(winding_number(ring, point), FillRule::EvenOdd);
}

/// A way from one node to another, with its face on the left.
struct HalfEdge {
  std::size_t from = no_node;
  std::size_t to = no_node;
  FaceEdge label = {};
};

/// The rings' edges and both sides of every cut.
struct CutGraph {
  Polyline nodes;
  std::vector<HalfEdge> edges;  // each node's ring edge under the node's number, then the cuts
  std::vector<std::vector<std::size_t>> leaving;  // by node
};

/// One end of a cut, and where the number of its node is wanted.
struct CutEnd {
  BoundaryPoint place;
  std::size_t* node;
};

/// Adds a ring's vertices with the cut ends between them. `ends` are this ring's, in their order along it.
void add_ring(const Ring& ring, std::span<const CutEnd> ends, CutGraph& graph) {
  std::size_t first = graph.nodes.size();
  auto end = ends.begin();
  std::vector<std::size_t*> at_next_vertex;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    std::size_t vertex = graph.nodes.size();
    graph.nodes.push_back(ring[i]);
    for (std::size_t* node : std::exchange(at_next_vertex, {})) *node = vertex;
    Point way = ring[(i + 1) % ring.size()] - ring[i];
    for (; end != ends.end() && end->place.edge == i; ++end) {
      double t = end->place.t;
      if (t * length(way) < same_vertex) {
        *end->node = vertex;
      } else if ((1 - t) * length(way) < same_vertex) {
        at_next_vertex.push_back(end->node);
      } else {
        Point point = ring[i] + t * way;
        bool is_shared = graph.nodes.size() > vertex + 1 && distance(graph.nodes.back(), point) < same_vertex;
        if (!is_shared) graph.nodes.push_back(point);
        *end->node = graph.nodes.size() - 1;
      }
    }
  }
  for (std::size_t* node : at_next_vertex) *node = first;
  for (std::size_t node = first; node < graph.nodes.size(); ++node)
    graph.edges.push_back({node, node + 1 < graph.nodes.size() ? node + 1 : first});
}

bool are_sound(std::span<const HalfEdge> chords, const Polyline& nodes) {
  for (std::size_t i = 0; i < chords.size(); ++i) {
    const HalfEdge& chord = chords[i];
    if (chord.from == no_node || chord.to == no_node || chord.from == chord.to) return false;
    for (const HalfEdge& other : chords.first(i))
      if (cross_properly({nodes[chord.from], nodes[chord.to]}, {nodes[other.from], nodes[other.to]}))
        return false;
  }
  return true;
}

std::optional<CutGraph> cut_graph(const Shape& rings, std::span<const ChordCut> cuts) {
  std::vector<HalfEdge> chords(cuts.size());
  std::vector<CutEnd> ends;
  for (std::size_t i = 0; i < cuts.size(); ++i) {
    chords[i].label = {cuts[i].pinch ? FaceEdge::Kind::PassingCut : FaceEdge::Kind::CutEnd, i};
    ends.insert(ends.end(), {{cuts[i].a, &chords[i].from}, {cuts[i].b, &chords[i].to}});
  }
  std::ranges::stable_sort(
      ends, {}, [](const CutEnd& end) { return std::tuple(end.place.ring, end.place.edge, end.place.t); });

  CutGraph graph;
  for (std::size_t i = 0; i < rings.size(); ++i)
    add_ring(rings[i],
             std::ranges::equal_range(ends, i, {}, [](const CutEnd& end) { return end.place.ring; }), graph);
  if (!are_sound(chords, graph.nodes)) return std::nullopt;
  for (const HalfEdge& chord : chords)
    graph.edges.insert(graph.edges.end(), {chord, {chord.to, chord.from, {FaceEdge::Kind::PassingCut}}});
  graph.leaving.resize(graph.nodes.size());
  for (std::size_t i = 0; i < graph.edges.size(); ++i) graph.leaving[graph.edges[i].from].push_back(i);
  return graph;
}

/// The sharpest turn to the left, which stays in the same face. Going back comes last.
std::size_t next_edge(const CutGraph& graph, const HalfEdge& arriving) {
  Point here = graph.nodes[arriving.to], back = graph.nodes[arriving.from] - here;
  return std::ranges::min(graph.leaving[arriving.to], {}, [&](std::size_t edge) {
    double turn = turn_angle(back, graph.nodes[graph.edges[edge].to] - here);
    return turn < -1e-12 ? -turn : 2 * std::numbers::pi - turn;
  });
}

/// Faces and holes alike. None when two of them claim one edge.
std::optional<std::vector<ShapeFace>> trace_outlines(const CutGraph& graph) {
  std::vector<ShapeFace> outlines;
  std::vector<bool> visited(graph.edges.size());
  for (std::size_t first = 0; first < graph.edges.size(); ++first) {
    if (visited[first]) continue;
    ShapeFace& face = outlines.emplace_back();
    std::size_t edge = first;
    do {
      if (visited[edge]) return std::nullopt;
      visited[edge] = true;
      face.outline.push_back(graph.nodes[graph.edges[edge].from]);
      face.edges.push_back(graph.edges[edge].label);
      edge = next_edge(graph, graph.edges[edge]);
    } while (edge != first);
  }
  return outlines;
}

/// The smallest face round a hole, judged by a point of it that no cut touches. Null when there is none.
ShapeFace* face_around(const ShapeFace& hole, std::vector<ShapeFace>& faces) {
  if (std::ranges::any_of(hole.edges, &FaceEdge::is_cut_end)) return nullptr;
  std::size_t count = hole.edges.size(), sample = 0;
  while (!hole.edges[sample].is_boundary() || !hole.edges[(sample + count - 1) % count].is_boundary())
    if (++sample == count) return nullptr;
  ShapeFace* smallest = nullptr;
  for (ShapeFace& face : faces) {
    if (!ring_contains(face.outline, hole.outline[sample])) continue;
    if (!smallest || signed_area(face.outline) < signed_area(smallest->outline)) smallest = &face;
  }
  return smallest;
}

}  // namespace

std::optional<std::vector<ShapeFace>> split_at_cuts(const Shape& rings, std::span<const ChordCut> cuts) {
  std::optional<CutGraph> graph = cut_graph(rings, cuts);
  std::optional<std::vector<ShapeFace>> outlines = graph ? trace_outlines(*graph) : std::nullopt;
  if (!outlines) return std::nullopt;
  std::vector<ShapeFace> faces, holes;
  for (ShapeFace& traced : *outlines)
    (signed_area(traced.outline) > 0 ? faces : holes).push_back(std::move(traced));
  for (ShapeFace& hole : holes) {
    ShapeFace* face = face_around(hole, faces);
    if (!face) return std::nullopt;
    face->holes.push_back(std::move(hole.outline));
  }
  return faces;
}

bool face_contains(const ShapeFace& face, Point point) {
  return ring_contains(face.outline, point) &&
         std::ranges::none_of(face.holes, [point](const Ring& hole) { return ring_contains(hole, point); });
}

}  // namespace purnel
