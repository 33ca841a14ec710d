/*
 * Cuts the corners of a subpath and puts a cubic arc in each gap. `round_corners` finds the
 * corners, limits their radii to the room on their sides, builds the arcs, trims the segments
 * between them and then lists the new nodes with the old node that each came from. Both sides of a
 * corner are held as curves that start at it, so the incoming segment is reversed, and its
 * parameters must be turned round before they are used on the segment itself. `CornerRules`
 * supplies the measuring of curves.
 */
#include "geom/curves/corner_rounding.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>
#include <utility>

#include "geom/curves/measured_path.h"

namespace purnel {
namespace {

// Lengths and radii up to this count as nothing.
constexpr double no_length = 1e-9;
/// Directions whose cross product is no larger than this are in line.
constexpr double least_turn = 1e-6;

/// One of the two segments at a corner, running away from it.
struct CornerSide {
  FitCubic curve;
  Point direction;
  double length = 0;
};

// Both directions have length 1, so their products are the sine and cosine of the angle between
// the sides. At a right angle an arc takes its radius from each side; at 60° a radius of 10 takes
// 10 · 1.5 / 0.866, about 17.3.
struct BezierCorner {
  CornerSide in, out;
  double requested_radius = 0;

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

// `t_in` counts from the corner back along the reversed incoming segment, `t_out` from the corner
// onwards.
struct CornerArc {
  FitCubic curve;
  double t_in = 0, t_out = 0;  // on the curves of the two sides
};

SidePlace point_at_length(const CornerSide& side, double along, const CornerRules& rules) {
  if (side.curve.is_line()) {
    return {side.curve.start + along * side.direction, std::clamp(along / side.length, 0.0, 1.0),
            side.direction};
  }
  const double parameter = rules.parameter_at(side.curve, along);
  const Point velocity = side.curve.velocity(parameter);
  // Where the curve stands still it has no tangent of its own, so the direction at the corner
  // stands in.
  return {side.curve.at(parameter), parameter,
          length(velocity) > no_length ? unit(velocity) : side.direction};
}

std::optional<CornerSide> corner_side(const FitCubic& curve, const CornerRules& rules) {
  const double size = curve.is_line() ? distance(curve.start, curve.end) : rules.length_of(curve);
  if (!std::isfinite(size) || size <= no_length) return std::nullopt;
  // A handle on the corner gives no direction; the curve then sets out towards the next control
  // that lies apart from it.
  for (Point ahead : {curve.control1, curve.control2, curve.end}) {
    if (distance(curve.start, ahead) > no_length) return CornerSide{curve, unit(ahead - curve.start), size};
  }
  return std::nullopt;
}

/// An entry for each node. A corner that asks for no arc is as good as none.
std::vector<std::optional<BezierCorner>> find_bezier_corners(const BezierSubpath& subpath,
                                                             std::span<const double> radii,
                                                             const CornerRules& rules) {
  const std::size_t count = subpath.nodes.size();
  std::vector<std::optional<BezierCorner>> corners(count);
  for (std::size_t i = 0; i < count; ++i) {
    const bool is_end = !subpath.closed && (i == 0 || i + 1 == count);
    // Written so that a radius that isn't a number is passed over as well. There must be an entry
    // for each node.
    if (is_end || !(radii[i] > 0)) continue;
    // Adding `count` keeps the unsigned index from falling below 0 at the first node.
    const std::optional<CornerSide> in = corner_side(segment_from(subpath, i + count - 1).reversed(), rules);
    const std::optional<CornerSide> out = corner_side(segment_from(subpath, i), rules);
    if (!in || !out) continue;
    const BezierCorner corner = {*in, *out, radii[i]};
    // Sides in line, whether running straight on or folded back, have a sine near 0, by which
    // `tangent_length` would divide.
    if (corner.sine() > least_turn) corners[i] = corner;
  }
  return corners;
}

/// An entry for each node; 0 where it is no corner.
std::vector<double> limit_corner_radii(std::span<const std::optional<BezierCorner>> corners) {
  const std::size_t count = corners.size();
  // A corner may use what its neighbour's requested arc leaves of the side, and half of it in any
  // case. On a side of 100 where the two ask for 90 and 20, the first gets 80 and the second keeps
  // its 20; if both ask for 70, each gets 50. Because requested radii are compared, not limited
  // ones, the order of the corners doesn't matter.
  auto room_on = [&](const CornerSide& side, std::size_t other_end) {
    const std::optional<BezierCorner>& other = corners[other_end % count];
    return std::fmax(side.length / 2,
                     side.length - (other ? other->tangent_length(other->requested_radius) : 0));
  };
  std::vector<double> radii(count);
  for (std::size_t i = 0; i < count; ++i) {
    if (!corners[i]) continue;
    const BezierCorner& corner = *corners[i];
    const double room = std::fmin(room_on(corner.in, i + count - 1), room_on(corner.out, i + 1));
    // `tangent_length` solved for the radius.
    radii[i] = std::fmin(corner.requested_radius, corner.sine() * room / (corner.cosine() + 1));
  }
  return radii;
}

/// For an arc of radius 1 between tangents of this dot product: 4/3 · tan(turn / 4).
double handle_factor(double cosine, const CornerRules& rules) {
  if (std::abs(cosine) < 1e-12) return rules.quarter_handle;
  // The tangents point away from the corner, so the turn is 180° less the angle between them, and
  // its cosine has the other sign. Sides 60° apart turn by 120°: 4/3 · 0.866 / (0.5 + 1) is about
  // 0.77.
  const double turn_cosine = std::clamp(-cosine, -1.0, 1.0);
  return 4.0 / 3 * std::sqrt((1 - turn_cosine) / 2) / (std::sqrt((1 + turn_cosine) / 2) + 1);
}

/// Between curved sides the arc is no circle's: each handle goes by the way to where the two tangents meet.
std::pair<double, double> handles_between_curves(const SidePlace& start, const SidePlace& end,
                                                 double factor) {
  const Point chord = start.point - end.point;
  const double sine = cross(start.tangent, end.tangent), cosine = dot(start.tangent, end.tangent);
  // How far each tangent must be followed back towards the corner to reach the point where they
  // cross. Parallel tangents divide by 0 here; the checks below catch that and fall back on a
  // third of the chord.
  const double from_start = cross(chord, end.tangent) / sine, from_end = cross(chord, start.tangent) / sine;
  auto lies_ahead = [](double way) { return std::isfinite(way) && way > no_length; };
  if (!lies_ahead(from_start) || !lies_ahead(from_end) || std::abs(sine) <= least_turn) {
    return {length(chord) / 3, length(chord) / 3};
  }
  // On a circle the way to the crossing is radius · |sine| / (1 - cosine). This undoes it, so
  // equal ways give the same handles as between lines, radius · factor.
  const double share = factor * (1 - cosine) / std::abs(sine);
  return {from_start * share, from_end * share};
}

CornerArc round_corner(const BezierCorner& corner, double radius, const CornerRules& rules) {
  const SidePlace start = point_at_length(corner.in, corner.tangent_length(radius), rules);
  const SidePlace end = point_at_length(corner.out, corner.tangent_length(radius), rules);
  // Taken where the arc meets the sides, since a curved side has turned on its way from the
  // corner.
  const double factor = handle_factor(dot(start.tangent, end.tangent), rules);
  const auto [start_handle, end_handle] = corner.in.curve.is_line() && corner.out.curve.is_line()
                                              ? std::pair(radius * factor, radius * factor)
                                              : handles_between_curves(start, end, factor);
  return {{start.point, start.point - start_handle * start.tangent, end.point - end_handle * end.tangent,
           end.point},
          start.parameter,
          end.parameter};
}

/// The two controls of what the arcs at its ends leave of a segment.
std::pair<Point, Point> trimmed_controls(const FitCubic& segment, const std::optional<CornerArc>& before,
                                         const std::optional<CornerArc>& after, const CornerRules& rules) {
  // Handles that are exact copies of their points are what makes a side a line.
  if (rules.stays_straight(segment))
    return {before ? before->curve.end : segment.start, after ? after->curve.start : segment.end};
  // `t_in` was measured on the reversed segment. With `t_out` 0.2 and `t_in` 0.3, the part from
  // 0.2 to 0.7 stays. The larger of the two ends below keeps the part from running backwards when
  // the arcs meet.
  const double from = before ? before->t_out : 0, to = after ? 1 - after->t_in : 1;
  const CubicSegment left = cubic_subsegment(segment, from, std::fmax(from, to));
  return {left.control1, left.control2};
}

}  // namespace

RoundedSubpath round_corners(const BezierSubpath& subpath, std::span<const double> radii,
                             const CornerRules& rules) {
  const std::size_t count = subpath.nodes.size();
  const std::vector<std::optional<BezierCorner>> corners = find_bezier_corners(subpath, radii, rules);
  const std::vector<double> allowed = limit_corner_radii(corners);
  std::vector<std::optional<CornerArc>> arcs(count);
  for (std::size_t i = 0; i < count; ++i) {
    // The limit is 0 where there is no corner, so the corner read here exists.
    if (allowed[i] > no_length) arcs[i] = round_corner(*corners[i], allowed[i], rules);
  }

  // Trimming writes to a copy and reads the untouched subpath, so that no segment is cut twice.
  std::vector<BezierNode> trimmed = subpath.nodes;
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t next = (i + 1) % count;
    // In an open subpath the first and last nodes never have arcs, so the segment that would close
    // it is passed over here.
    if (!arcs[i] && !arcs[next]) continue;
    std::tie(trimmed[i].h_out, trimmed[next].h_in) =
        trimmed_controls(segment_from(subpath, i), arcs[i], arcs[next], rules);
  }

  std::vector<BezierNode> nodes;
  std::vector<std::size_t> origins;
  for (std::size_t i = 0; i < count; ++i) {
    if (arcs[i]) {
      const FitCubic& arc = arcs[i]->curve;
      nodes.push_back({arc.start, trimmed[i].h_in, arc.control1});
      nodes.push_back({arc.end, arc.control2, trimmed[i].h_out});
    } else {
      nodes.push_back(trimmed[i]);
    }
    // Gives the one or two nodes just added their origin. Four nodes with an arc at node 1 yield
    // 0, 1, 1, 2, 3.
    origins.resize(nodes.size(), i);
  }
  // Moves the start of the first node's arc to the end of the list, so that the subpath begins
  // where that arc ends and the arc is its closing segment. Origins 0, 0, 1, 2 become 0, 1, 2, 0.
  if (count > 0 && arcs[0]) {
    std::ranges::rotate(nodes, nodes.begin() + 1);
    std::ranges::rotate(origins, origins.begin() + 1);
  }
  return {{std::move(nodes), subpath.closed}, std::move(origins)};
}

}  // namespace purnel
