#include "stitch/satin/skeleton/branches/cuts.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geom/angles.h"
#include "geom/segment.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/skeleton/branches/boundary_search.h"

namespace purnel {

namespace {

/// A point of the path just after it has crossed the chord; its last point if it never does.
Point point_beyond(std::span<const Point> path, const Segment& chord) {
  for (std::size_t i = 1; i < path.size(); ++i)
    if (cross_properly({path[i - 1], path[i]}, chord)) return polyline_point_at(path.subspan(i), 1);
  return path.back();
}

std::optional<CutPair> shoulder_cut(const Boundary& boundary, const Junction& junction,
                                    const Branch& previous, const Branch& branch, const Branch& next) {
  auto corner_between = [&](const Branch& from, const Branch& to) {
    return nearest_in_wedge(boundary, junction.point, from.near_direction, to.near_direction,
                            junction.reach_of_corners());
  };
  std::optional<BoundaryPoint> a = corner_between(previous, branch), b = corner_between(branch, next);
  if (!a || !b || !chord_inside(boundary, a->point, b->point)) return std::nullopt;
  return CutPair{*a, *b};
}

std::optional<CutPair> cross_cut(const Boundary& boundary, const Junction& junction, const Branch& branch) {
  constexpr double step = 0.5, diagonal = std::numbers::sqrt2 / 2;
  double half_width = std::fmax(branch.clearance, least_radius);
  double reach = 1.5 * half_width + 1, longest = 2.7 * half_width + 1;
  double last = std::fmin(3 * junction.radius, branch.length);
  for (double along = 0.3 * junction.radius; along <= last; along += step) {
    Point point = branch.at(along);
    Point ahead = diagonal * unit(branch.at(along + 1) - branch.at(std::fmax(along - 1, 0)));
    Point aside = left_of(ahead);
    std::optional<BoundaryPoint> right =
        nearest_in_wedge(boundary, point, -ahead - aside, ahead - aside, reach);
    if (!right) continue;
    std::optional<BoundaryPoint> left =
        nearest_in_wedge(boundary, point, ahead + aside, aside - ahead, reach);
    if (left && distance(right->point, left->point) <= longest &&
        chord_inside(boundary, right->point, left->point))
      return CutPair{*right, *left};
  }
  return std::nullopt;
}

std::optional<CastCut> arm_cut(const Boundary& boundary, bool snap, const Junction& junction,
                               const Branch& stem, const Branch& arm, const Branch& other_arm,
                               bool follows_stem) {
  std::optional<CutPair> pair = follows_stem ? junction_cut(boundary, junction, arm, stem, other_arm)
                                             : junction_cut(boundary, junction, arm, other_arm, stem);
  if (!pair) return std::nullopt;
  const BoundaryPoint& at_stem = follows_stem ? pair->a : pair->b;
  const BoundaryPoint& across = follows_stem ? pair->b : pair->a;
  std::optional<CastCut> cast = opposite_cut(boundary, snap, at_stem, stem.far_direction,
                                             std::fmax(stem.clearance, least_radius), arm.path);
  if (!cast) return std::nullopt;

  // The arm's own neck is the better cut where it is shorter and leaves the stem its width.
  double off_axis = cross(stem.far_direction, across.point - junction.point);
  bool leaves_room = cross(stem.far_direction, arm.near_direction) * off_axis > 0 &&
                     std::abs(off_axis) > 0.4 * stem.clearance;
  if (leaves_room && distance(cast->cut.a.point, cast->cut.b.point) > distance(across.point, at_stem.point))
    cast->cut = make_cut(boundary, at_stem, across, arm.path).value_or(cast->cut);
  return cast;
}

}  // namespace

std::optional<ChordCut> make_cut(const Boundary& boundary, const BoundaryPoint& a, const BoundaryPoint& b,
                                 std::span<const Point> path) {
  if (distance(a.point, b.point) > widest_column || !chord_inside(boundary, a.point, b.point))
    return std::nullopt;
  bool is_on_left = cross(b.point - a.point, point_beyond(path, {a.point, b.point}) - a.point) >= 0;
  return is_on_left ? ChordCut{a, b} : ChordCut{b, a};
}

std::optional<CutPair> junction_cut(const Boundary& boundary, const Junction& junction, const Branch& branch,
                                    const Branch& previous, const Branch& next) {
  bool is_thin = branch.clearance < 0.6 * junction.radius;
  for (bool square : {is_thin, !is_thin}) {
    std::optional<CutPair> pair = square ? cross_cut(boundary, junction, branch)
                                         : shoulder_cut(boundary, junction, previous, branch, next);
    if (pair) return pair;
  }
  return std::nullopt;
}

std::optional<CastCut> opposite_cut(const Boundary& boundary, bool snap, const BoundaryPoint& start,
                                    Point direction, double half_width, std::span<const Point> path) {
  constexpr double within_37_degrees = 0.8;
  Point side = outline_direction(boundary.rings(), start, direction, half_width, 3 * half_width);
  Point across = dot(side, direction) > within_37_degrees ? -side : -direction;
  std::optional<BoundaryPoint> hit = boundary.cast_ray(start.point, across, widest_column);
  if (!hit) return std::nullopt;

  std::optional<ChordCut> cut;
  if (snap) {
    std::optional<BoundaryPoint> corner =
        sharpest_concave_corner(boundary, hit->point, 0.6 * half_width, false);
    if (corner && distance(corner->point, start.point) > 1) cut = make_cut(boundary, start, *corner, path);
  }
  if (!cut) cut = make_cut(boundary, start, *hit, path);
  if (!cut) return std::nullopt;
  return CastCut{*cut, across};
}

std::vector<ArmCut> arm_cuts(const Boundary& boundary, bool snap, const Junction& junction,
                             std::size_t stem) {
  const std::vector<Branch>& branches = junction.branches;
  std::vector<std::size_t> order = angular_order(junction);
  std::size_t after_stem =
      order[static_cast<std::size_t>(std::ranges::find(order, stem) - order.begin() + 1) % 3];
  std::vector<ArmCut> cuts;
  for (std::size_t arm = 0; arm < 3; ++arm) {
    if (arm == stem) continue;
    std::optional<CastCut> cast = arm_cut(boundary, snap, junction, branches[stem], branches[arm],
                                          branches[3 - stem - arm], arm == after_stem);
    if (cast) cuts.push_back({&branches[arm], *cast});
  }
  return cuts;
}

}  // namespace purnel
