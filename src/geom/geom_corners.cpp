/*
 * Replaces the sharp corners of a path with arcs, one subpath at a time. Corners are found first,
 * then their radii are lowered together because neighbours share a side, and only then are arcs
 * built and sides trimmed. Both sides of a corner are held as curves that run away from it, so the
 * incoming one is reversed, and its parameters must be turned round again before the original
 * segment is cut.
 */
#include "geom/geom_corners.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

#include "geom/cubic_length.h"
#include "geom/measured_path.h"

namespace purnel {
namespace {

constexpr double no_length = 1e-9;
constexpr double length_accuracy = 1e-6;
/// Directions whose cross product is no larger than this are in line.
constexpr double least_turn = 1e-6;

/// One of the two segments at a corner, running away from it.
struct CornerSide {
  FitCubic curve;
  // Of unit length, towards the first control or end that is clear of the corner.
  Point direction;
  double length = 0;
};

struct GeomCorner {
  CornerSide in, out;
  double requested_radius = 0;

  // Both directions point away from the corner, so a cosine of -1 means straight on and 1 means
  // straight back. The sine is near 0 in both cases.
  double sine() const { return std::abs(cross(in.direction, out.direction)); }
  double cosine() const { return dot(in.direction, out.direction); }
  /// How much of each side an arc takes.
  double tangent_length(double radius) const { return std::fmax(radius * (1 + cosine()) / sine(), 0); }
};

/// Where an arc meets a side. The tangent points away from the corner.
struct SidePlace {
  Point point;
  double parameter = 0;
  Point tangent;
};

struct GeomCornerArc {
  FitCubic curve;
  // `t_in` counts back from the corner, since the incoming curve is reversed.
  double t_in = 0, t_out = 0;  // on the curves of the two sides
};

/// 0 for a curve that lies too far out to be measured.
double geom_segment_length(const FitCubic& cubic) {
  for (Point point : {cubic.start, cubic.control1, cubic.control2, cubic.end}) {
    // The negated test also catches NaN. A length of 0 makes corner_side() give up, so the corner
    // stays sharp.
    if (!(std::abs(point.x) <= 1e9 && std::abs(point.y) <= 1e9)) return 0;
  }
  return cubic_arc_length(cubic, length_accuracy);
}

SidePlace geom_point_at_length(const CornerSide& side, double along) {
  if (side.curve.is_line()) {
    return {side.curve.start + along * side.direction, std::clamp(along / side.length, 0.0, 1.0),
            side.direction};
  }
  const double parameter = cubic_parameter_at(side.curve, along, length_accuracy);
  const Point velocity = side.curve.velocity(parameter);
  // The velocity vanishes where a control lies on its end, and then has no direction to offer.
  return {side.curve.at(parameter), parameter,
          length(velocity) > no_length ? unit(velocity) : side.direction};
}

std::optional<CornerSide> corner_side(const FitCubic& curve) {
  const double size = curve.is_line() ? distance(curve.start, curve.end) : geom_segment_length(curve);
  if (!std::isfinite(size) || size <= no_length) return std::nullopt;
  for (Point ahead : {curve.control1, curve.control2, curve.end}) {
    // A control that sits on the corner gives no direction, so the next point along is tried.
    if (distance(curve.start, ahead) > no_length) return CornerSide{curve, unit(ahead - curve.start), size};
  }
  return std::nullopt;
}

/// An entry for each node.
std::vector<std::optional<GeomCorner>> find_geom_corners(const GeomSubpath& subpath,
                                                         std::span<const double> radii) {
  const std::size_t count = subpath.node_count();
  std::vector<std::optional<GeomCorner>> corners(count);
  for (std::size_t i = 0; i < count; ++i) {
    const bool is_end = !subpath.closed && (i == 0 || i + 1 == count);
    if (is_end || subpath.node(i).kind != NodeKind::Corner) continue;
    // Adding `count` keeps the unsigned index from dropping below 0 at the first node of a closed
    // subpath.
    const std::optional<CornerSide> in = corner_side(subpath.segment(i + count - 1).reversed());
    const std::optional<CornerSide> out = corner_side(subpath.segment(i));
    if (!in || !out) continue;
    // A corner with radius 0 is still recorded; it takes nothing from its sides, so its neighbours
    // may use their full length.
    const GeomCorner corner = {*in, *out, i < radii.size() ? std::fmax(radii[i], 0) : 0};
    if (corner.sine() > least_turn) corners[i] = corner;
  }
  return corners;
}

/// An entry for each node; 0 where it is no corner.
std::vector<double> limit_geom_corner_radii(std::span<const std::optional<GeomCorner>> corners) {
  const std::size_t count = corners.size();
  auto room_on = [&](const CornerSide& side, std::size_t other_end) {
    const std::optional<GeomCorner>& other = corners[other_end % count];
    // On a side of length 10, a neighbour that asks for 2 leaves 8, and one that asks for 7 leaves
    // 5. Two arcs can't overlap: if both ask for more than half, each gets half, and otherwise the
    // smaller request is met and the other gets the rest. An end without a corner leaves the whole
    // side.
    return std::fmax(side.length / 2,
                     side.length - (other ? other->tangent_length(other->requested_radius) : 0));
  };
  std::vector<double> radii(count);
  for (std::size_t i = 0; i < count; ++i) {
    if (!corners[i]) continue;
    const GeomCorner& corner = *corners[i];
    const double room = std::fmin(room_on(corner.in, i + count - 1), room_on(corner.out, i + 1));
    // The inverse of tangent_length(): the radius whose arc takes exactly `room`.
    radii[i] = std::fmin(corner.requested_radius, corner.sine() * room / (corner.cosine() + 1));
  }
  return radii;
}

/// For an arc of radius 1 between tangents of this dot product: 4/3 · tan(turn / 4).
double handle_factor(double cosine) {
  if (std::abs(cosine) < 1e-12) return quarter_handle;
  // The tangents point away from the corner, so the arc turns by 180 degrees less the angle
  // between them. The half-angle formulas then give tan(turn / 4) without trigonometric calls: for
  // a cosine of 0.5 the turn is 120 degrees and the result 4/3 · 0.866 / 1.5, or 0.77.
  const double turn_cosine = std::clamp(-cosine, -1.0, 1.0);
  return 4.0 / 3 * std::sqrt((1 - turn_cosine) / 2) / (std::sqrt((1 + turn_cosine) / 2) + 1);
}

/// Between curved sides the arc is no circle's: each handle goes by the way to where the two tangents meet.
std::pair<double, double> handles_between_curves(const SidePlace& start, const SidePlace& end) {
  const Point chord = start.point - end.point;
  const double sine = cross(start.tangent, end.tangent), cosine = dot(start.tangent, end.tangent);
  // Solves start - a · start.tangent = end - b · end.tangent for both ways. Parallel tangents
  // divide by 0 here, which the checks below catch.
  const double from_start = cross(chord, end.tangent) / sine, from_end = cross(chord, start.tangent) / sine;
  auto lies_ahead = [](double way) { return std::isfinite(way) && way > no_length; };
  if (!lies_ahead(from_start) || !lies_ahead(from_end) || std::abs(sine) <= least_turn) {
    return {length(chord) / 3, length(chord) / 3};
  }
  // For a circle's arc, way · (1 - cosine) / sine is the radius, so this matches the round handle
  // when both ways are equal. At a cosine of 0.5 the share is 0.77 · 0.5 / 0.866, or 0.44.
  const double share = handle_factor(cosine) * (1 - cosine) / std::abs(sine);
  return {from_start * share, from_end * share};
}

GeomCornerArc corner_arc(const GeomCorner& corner, double radius) {
  const SidePlace start = geom_point_at_length(corner.in, corner.tangent_length(radius));
  const SidePlace end = geom_point_at_length(corner.out, corner.tangent_length(radius));
  const double round_handle = radius * handle_factor(dot(start.tangent, end.tangent));
  const auto [start_handle, end_handle] = corner.in.curve.is_line() && corner.out.curve.is_line()
                                              ? std::pair(round_handle, round_handle)
                                              : handles_between_curves(start, end);
  // The arc heads towards the corner and then away from it, against both tangents at its ends, so
  // both handles are subtracted.
  return {{start.point, start.point - start_handle * start.tangent, end.point - end_handle * end.tangent,
           end.point},
          start.parameter,
          end.parameter};
}

/// The two controls of what the arcs at its ends leave of a segment.
std::pair<Point, Point> trimmed_controls(const FitCubic& segment, const std::optional<GeomCornerArc>& before,
                                         const std::optional<GeomCornerArc>& after) {
  // With its controls on the new ends, a line stays straight.
  if (segment.is_line())
    return {before ? before->curve.end : segment.start, after ? after->curve.start : segment.end};
  // The arc before leaves on this segment and the one after arrives on it, reversed. With 0.2 for
  // `t_out` and 0.3 for `t_in`, the part from 0.2 to 0.7 remains; fmax() below keeps the range
  // from turning round where the arcs meet.
  const double from = before ? before->t_out : 0, to = after ? 1 - after->t_in : 1;
  const CubicSegment left = cubic_subsegment({segment.start, segment.control1, segment.control2, segment.end},
                                             from, std::fmax(from, to));
  return {left[1], left[2]};
}

GeomSubpath round_subpath(const GeomSubpath& subpath, std::span<const double> requested) {
  const std::size_t count = subpath.node_count();
  const std::vector<std::optional<GeomCorner>> corners = find_geom_corners(subpath, requested);
  const std::vector<double> radii = limit_geom_corner_radii(corners);
  std::vector<std::optional<GeomCornerArc>> arcs(count);
  for (std::size_t i = 0; i < count; ++i) {
    if (radii[i] > no_length) arcs[i] = corner_arc(*corners[i], radii[i]);
  }

  std::vector<GeomNode> trimmed = subpath.all_nodes();
  for (std::size_t i = 0; i < subpath.segment_count(); ++i) {
    const std::size_t next = (i + 1) % count;
    if (!arcs[i] && !arcs[next]) continue;
    // Each segment writes only the handles that face it, so a node between two segments gets one
    // from each. Segments are read from the untouched subpath.
    std::tie(trimmed[i].h_out, trimmed[next].h_in) =
        trimmed_controls(subpath.segment(i), arcs[i], arcs[next]);
  }

  std::vector<GeomNode> nodes;
  for (std::size_t i = 0; i < count; ++i) {
    if (!arcs[i]) {
      nodes.push_back(trimmed[i]);
      continue;
    }
    const FitCubic& arc = arcs[i]->curve;
    // The corner's node becomes two, joined by the arc; their outer handles are those of the
    // trimmed sides.
    nodes.push_back({arc.start, trimmed[i].h_in, arc.control1, NodeKind::Corner});
    nodes.push_back({arc.end, arc.control2, trimmed[i].h_out, NodeKind::Corner});
  }
  // Only a closed subpath can have an arc at node 0. The turn by one puts the arc's end first and
  // its start last, so the arc becomes the closing segment and the other nodes keep their order.
  if (count > 0 && arcs[0]) std::ranges::rotate(nodes, nodes.begin() + 1);
  return GeomSubpath::from_nodes(std::move(nodes), subpath.closed);
}

}  // namespace

GeomPath round_geom_corners(const GeomPath& path, std::span<const double> radii) {
  GeomPath rounded;
  for (const GeomSubpath& subpath : path.subpaths) {
    rounded.subpaths.push_back(round_subpath(subpath, radii));
    // Drops the entries this subpath has used. With 5 radii for subpaths of 4 and 3 nodes, the
    // second gets one entry and its other corners stay sharp.
    radii = radii.subspan(std::min(subpath.node_count(), radii.size()));
  }
  return rounded;
}

}  // namespace purnel
