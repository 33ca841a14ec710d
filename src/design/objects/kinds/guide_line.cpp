#include "design/objects/kinds/guide_line.h"

#include "geom/curves/bezier_path.h"

namespace purnel {

namespace {

/// What was drawn lies in mm from the object's origin, with each handle told from its point.
BezierSubpath guide_nodes(const std::vector<LinePoint>& drawn, Point origin) {
  BezierSubpath path;
  for (const LinePoint& node : drawn) {
    Point place = origin + 10 * Point{node.x, node.y};
    path.nodes.push_back({place, place + 10 * node.h_in, place + 10 * node.h_out});
  }
  return path;
}

}  // namespace

Polyline guide_line(const DesignObject& object) {
  const std::optional<std::vector<LinePoint>>& drawn = object.params.guide;
  if (!drawn || drawn->size() < 2) return {};
  std::vector<FlatSubpath> flat = flatten_bezier_path({guide_nodes(*drawn, object.origin)});
  return flat.empty() ? Polyline{} : flat.back().points;
}

}  // namespace purnel
