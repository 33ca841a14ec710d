#include "tracer/centre_lines/middle_lines.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/arc_length.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/polyline.h"
#include "geom/simplify.h"
#include "tracer/centre_lines/distance_map.h"
#include "tracer/centre_lines/simplify_graph.h"

namespace purnel {
namespace {

/// Added all round, because a hairline would fall to pieces on the grid.
constexpr double cell = 1;

/// Thinning takes half the width off a line's end, and bends what is left towards a corner.
void lengthen_end(Polyline& line, double radius) {
  constexpr double bent = 8;
  const Point end = line.back();
  if (polyline_length(line) > 3 * bent)
    while (line.size() > 2 && distance(line.back(), end) < bent) line.pop_back();
  const Point last = line.back(), before = polyline_point_at(reversed_polyline(line), bent);
  line.push_back(last + (distance(last, end) + radius + cell) * unit(last - before));
}

std::vector<Polyline> lines_through(const OverlayPolygon& piece) {
  constexpr double stair = 0.8;
  const Box box = grown(box_around(piece), 2 * cell);
  spend(box_area(box));
  BoxMask mask(box.min, cell, to_count<std::size_t>(box_size(box).x) + 1,
               to_count<std::size_t>(box_size(box).y) + 1);
  fill_rings(piece, mask);
  const DistanceMap distances = inside_distance_map(mask, widest_line);
  const std::optional<CentreLineGraph> graph =
      build_centre_line_graph(std::move(mask), distances, widest_line);
  if (!graph) return {};

  const std::vector<std::size_t> degrees = node_degrees(*graph);
  std::vector<Polyline> lines;
  for (const CentreLineEdge& edge : graph->edges) {
    Polyline line = edge.points;
    if (edge.closed) line.push_back(line.front());
    for (const std::optional<std::size_t>& node : {edge.end, edge.start}) {
      if (node && degrees[*node] == 1) lengthen_end(line, graph->nodes[*node].radius);
      std::ranges::reverse(line);
    }
    lines.push_back(simplify_polyline(line, stair));
  }
  return lines;
}

}  // namespace

std::vector<Polyline> middle_lines(const Shape& thin) {
  std::vector<Polyline> lines;
  for (const OverlayPolygon& piece : overlay_normalized(offset_normalized(thin, cell)))
    std::ranges::move(lines_through(piece), std::back_inserter(lines));
  return lines;
}

}  // namespace purnel
