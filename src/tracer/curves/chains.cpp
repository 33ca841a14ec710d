/*
 * Turns chains of cubics into subpaths by joining neighbouring segments in one node, whose kind
 * follows from its two handles. Other functions check, reverse and measure chains, or sample a
 * subpath into a polygon.
 */
#include "tracer/curves/chains.h"

#include <algorithm>
#include <cmath>

#include "geom/ring.h"
#include "geom/segment.h"

namespace purnel {
namespace {

/// The sine of the largest kink, 4°, that still looks smooth.
constexpr double smooth_sine = 0.07;

}  // namespace

NodeKind kind_by_handles(const GeomNode& node) {
  Point in = node.point - node.h_in;
  Point out = node.h_out - node.point;
  // The cross product over both lengths is the sine of the kink: 3° gives 0.052 and passes, 5°
  // gives 0.087 and doesn't. A path that doubles back has a small sine too, so the dot product
  // must also be positive.
  bool smooth = length(in) > 1e-9 && length(out) > 1e-9 &&
                std::abs(cross(in, out)) < smooth_sine * length(in) * length(out) && dot(in, out) > 0;
  return smooth ? NodeKind::Smooth : NodeKind::Corner;
}

bool is_straight(const FitCubic& cubic) {
  return distance_to_segment(cubic.control1, cubic.start, cubic.end) <= 1e-6 &&
         distance_to_segment(cubic.control2, cubic.start, cubic.end) <= 1e-6;
}

bool is_finite(std::span<const Point> points) {
  return std::ranges::all_of(points, [](Point point) { return is_finite(point); });
}

bool is_finite(const CubicChain& chain) {
  return std::ranges::all_of(chain, [](const FitCubic& cubic) { return is_finite(cubic); });
}

void reverse_chain(CubicChain& chain) {
  std::ranges::reverse(chain);
  // Reversing the order alone would leave each segment running the old way, and ends would no
  // longer meet starts.
  for (FitCubic& cubic : chain) cubic = cubic.reversed();
}

double chain_area(const CubicChain& chain, Point origin) {
  double area = 0;
  for (const auto& [start, control1, control2, end] : chain) {
    area += FitCubic{start - origin, control1 - origin, control2 - origin, end - origin}.swept_area();
  }
  return area;
}

std::optional<GeomSubpath> segments_to_subpath(const CubicChain& chain, bool closed) {
  if (chain.size() < (closed ? 2 : 1)) return std::nullopt;
  std::vector<GeomNode> nodes;
  nodes.reserve(chain.size() + 1);
  for (const FitCubic& cubic : chain) nodes.push_back(GeomNode::corner(cubic.start));
  // An open chain has one node more than it has segments. In a closed one the last segment ends at
  // the first node, which the modulo below sees to: with three segments, (2 + 1) % 3 is 0.
  if (!closed) nodes.push_back(GeomNode::corner(chain.back().end));
  for (std::size_t i = 0; i < chain.size(); ++i) {
    if (is_straight(chain[i])) continue;
    nodes[i].h_out = chain[i].control1;
    nodes[(i + 1) % nodes.size()].h_in = chain[i].control2;
  }
  // Has to wait until all handles are set, because a node's two handles come from different
  // segments.
  for (GeomNode& node : nodes) node.kind = kind_by_handles(node);
  return GeomSubpath::from_nodes(std::move(nodes), closed);
}

Ring sample_subpath(const GeomSubpath& subpath, int samples) {
  Ring polygon;
  for (std::size_t i = 0; i < subpath.segment_count(); ++i) {
    FitCubic cubic = subpath.segment(i);
    // A segment's end is left out as the next one starts there; the last point of an open subpath
    // is therefore missing.
    for (int j = 0; j < samples; ++j) polygon.push_back(cubic.at(static_cast<double>(j) / samples));
  }
  return polygon;
}

double sampled_signed_area(const GeomSubpath& subpath) {
  return 2 * signed_area(sample_subpath(subpath, 6));
}

}  // namespace purnel
