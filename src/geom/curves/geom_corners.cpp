/*
 * Rounds the corners of a `GeomPath` by way of the shared `round_corners`. Each subpath is copied
 * into a plain `BezierSubpath`, rounded with rules that measure true arc length, and rebuilt with
 * the node kinds that the plain form can't hold.
 */
#include "geom/curves/geom_corners.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "geom/curves/corner_rounding.h"
#include "geom/curves/cubic_length.h"

namespace purnel {
namespace {

constexpr double length_accuracy = 1e-6;

/// 0 for a curve that lies too far out to be measured.
double geom_segment_length(const FitCubic& cubic) {
  for (Point point : {cubic.start, cubic.control1, cubic.control2, cubic.end}) {
    // Written so that a NaN coordinate fails as well, since `cubic_arc_length` needs finite
    // points.
    if (!(std::abs(point.x) <= 1e9 && std::abs(point.y) <= 1e9)) return 0;
  }
  return cubic_arc_length(cubic, length_accuracy);
}

constexpr CornerRules geom_rules = {
    .length_of = geom_segment_length,
    .parameter_at = [](const FitCubic& curve,
                       double along) { return cubic_parameter_at(curve, along, length_accuracy); },
    .stays_straight = [](const FitCubic& side) { return side.is_line(); },
    .quarter_handle = quarter_handle};

GeomSubpath round_subpath(const GeomSubpath& subpath, std::span<const double> requested) {
  BezierSubpath plain{{}, subpath.closed};
  std::vector<double> radii;
  for (std::size_t i = 0; i < subpath.node_count(); ++i) {
    const GeomNode& node = subpath.node(i);
    plain.nodes.push_back({node.point, node.h_in, node.h_out});
    // A radius of 0 leaves the node alone; smooth nodes and those past the end of the list get it.
    radii.push_back(node.kind == NodeKind::Corner && i < requested.size() ? requested[i] : 0);
  }
  const RoundedSubpath rounded = round_corners(plain, radii, geom_rules);
  std::vector<GeomNode> nodes;
  for (std::size_t i = 0; i < rounded.origins.size(); ++i) {
    // Rounding changes the number of nodes, so the kind is looked up through `origins` and not by
    // position.
    const BezierNode& node = rounded.subpath.nodes[i];
    nodes.push_back({node.point, node.h_in, node.h_out, subpath.node(rounded.origins[i]).kind});
  }
  return GeomSubpath::from_nodes(std::move(nodes), subpath.closed);
}

}  // namespace

GeomPath round_geom_corners(const GeomPath& path, std::span<const double> radii) {
  GeomPath rounded;
  for (const GeomSubpath& subpath : path.subpaths) {
    rounded.subpaths.push_back(round_subpath(subpath, radii));
    // Moves on to the next subpath's radii. With 6 radii and 4 nodes, 2 are left; the minimum
    // keeps a short list from being cut past its end.
    radii = radii.subspan(std::min(subpath.node_count(), radii.size()));
  }
  return rounded;
}

}  // namespace purnel
