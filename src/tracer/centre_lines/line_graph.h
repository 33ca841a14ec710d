#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <vector>

#include "geom/point.h"
#include "tracer/centre_lines/box_mask.h"

// Which lines run along the middle of a thin part, and where do they end or meet? Only its mask counts here.

namespace purnel {

struct CentreLineNode {
  Point position;
  double radius = 0;  // of the part at that place
};

/// Its first and last points lie on its nodes. A closed one has no nodes.
struct CentreLineEdge {
  std::optional<std::size_t> start;
  std::optional<std::size_t> end;
  Polyline points;
  bool closed = false;

  double length() const;
};

struct CentreLineGraph {
  std::vector<CentreLineNode> nodes;
  std::vector<CentreLineEdge> edges;
};

/// For each node, how many edge ends lie on it.
std::vector<std::size_t> node_degrees(const CentreLineGraph& graph);

/// How far is a member of the mask from the nearest cell that is none, squared?
using DistanceOfCell = std::function<float(std::size_t cell)>;

/// Leaves lines one cell wide.
void thin_mask(BoxMask& mask);

/// The graph of a thinned mask with every spur that it has. `distance_of` tells it of the mask before
/// it was thinned. None for more than 200,000 nodes or edges: that is noise, not a drawing.
std::optional<CentreLineGraph> graph_of_skeleton(const BoxMask& skeleton, const DistanceOfCell& distance_of);

}  // namespace purnel
