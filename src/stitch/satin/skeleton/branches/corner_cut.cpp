#include "stitch/satin/skeleton/branches/corner_cut.h"

#include <cmath>

#include "geom/angles.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/skeleton/branches/boundary_search.h"

namespace purnel {

namespace {

/// In radii of the joint: from here on a branch is clear of the bend.
constexpr double beyond_bend = 2.5;

Point direction_beyond_bend(const Branch& branch, double radius) {
  return branch.direction_between(0.8 * radius, beyond_bend * radius);
}

std::optional<BoundaryPoint> inner_corner(const Boundary& boundary, const Junction& corner) {
  Point from = unit(corner.branches[0].at(1.2 * corner.radius) - corner.point);
  Point to = unit(corner.branches[1].at(1.2 * corner.radius) - corner.point);
  if (!(cross(from, to) > 0)) std::swap(from, to);
  return nearest_in_wedge(boundary, corner.point, from, to, corner.reach_of_corners());
}

/// Whether the first radii of a branch stray from their chord by under 8 % of it.
bool starts_straight(const Branch& branch, double radius) {
  double from = std::fmin(0.8 * radius, 0.25 * branch.length), to = std::fmin(4 * radius, branch.length);
  Point start = branch.at(from), chord = unit(branch.at(to) - start);
  double bulge = 0;
  for (int k = 1; k < 8; ++k)
    bulge = std::fmax(bulge, std::abs(cross(branch.at(from + k * (to - from) / 8) - start, chord)));
  return bulge / std::fmax(to - from, 1) < 0.08;
}

/// A straight branch that would be cut off a little aslant is better cut square.
std::optional<CastCut> square_cut(const Boundary& boundary, const CornerCut& slanted,
                                  const BoundaryPoint& start, double radius, double half_width) {
  constexpr double within_40_degrees = 0.766, square_already = 0.999;
  Point along = direction_beyond_bend(*slanted.other, radius), cast = slanted.cast.direction;
  Point square = cross(along, cast) >= 0 ? left_of(along) : -left_of(along);
  Point side = -outline_direction(boundary.rings(), start, direction_beyond_bend(*slanted.main, radius),
                                  0.15 * half_width, 0.8 * half_width);
  bool is_near = dot(cast, square) >= within_40_degrees || dot(side, square) >= within_40_degrees;
  if (!is_near || dot(cast, square) >= square_already || !starts_straight(*slanted.other, radius))
    return std::nullopt;

  std::optional<BoundaryPoint> hit = boundary.cast_ray(start.point, square, widest_column);
  std::optional<ChordCut> cut = hit ? make_cut(boundary, start, *hit, slanted.other->path) : std::nullopt;
  if (!cut) return std::nullopt;
  return CastCut{*cut, square};
}

}  // namespace

std::optional<CornerCut> corner_cut(const Boundary& boundary, const Junction& corner,
                                    const BranchOptions& options) {
  const Branch *main = &corner.branches[0], *other = &corner.branches[1];
  double half_width = distance_to_boundary(main->at(beyond_bend * corner.radius), boundary);
  double other_half_width = distance_to_boundary(other->at(beyond_bend * corner.radius), boundary);
  bool widths_differ =
      std::abs(half_width - other_half_width) > 0.08 * std::fmax(half_width, other_half_width);
  if (widths_differ ? other_half_width > half_width : other->length > main->length) {
    std::swap(main, other);
    half_width = other_half_width;
  }
  Point inside_main = main->at(2 * half_width);
  half_width = std::fmax(half_width, least_radius);

  std::optional<BoundaryPoint> start = inner_corner(boundary, corner);
  if (!start) return std::nullopt;
  std::optional<CastCut> cast =
      opposite_cut(boundary, options.snap_to_corners, *start, direction_beyond_bend(*main, corner.radius),
                   half_width, other->path);
  if (!cast) return std::nullopt;

  CornerCut cut{main, other, *cast, inside_main};
  if (!options.recut_corners) return cut;
  if (std::optional<CastCut> square = square_cut(boundary, cut, *start, corner.radius, half_width)) {
    cut.cast = *square;
    cut.is_recut = true;
  }
  return cut;
}

}  // namespace purnel
