#include "design/objects/guide_line.h"

#include "geom/bezier_path.h"

namespace purnel {

Polyline guide_line(const DesignObject& object) {
  const std::optional<std::vector<LinePoint>>& drawn = object.params.guide;
  if (!drawn || drawn->size() < 2) return {};
  BezierSubpath path;
  for (const LinePoint& node : *drawn) {
    Point place = object.origin + 10 * Point{node.x, node.y};
    path.nodes.push_back({place, place + 10 * node.h_in, place + 10 * node.h_out});
  }
  std::vector<FlatSubpath> flat = flatten_bezier_path({path});
  return flat.empty() ? Polyline{} : flat.back().points;
}

}  // namespace purnel
