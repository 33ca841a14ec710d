/*
 * Finds where a centre line turns sharply and cuts it there into pieces that overlap. One
 * half-width, taken at the middle of the line, scales the search, the distance kept from the ends
 * and the extension of the pieces. Corners are listed by rising arc length, so that two neighbours
 * in the list bound one piece.
 */
#include "stitch/satin/skeleton/overlap/corner_pieces.h"

#include <algorithm>
#include <cmath>

#include "geom/angles.h"
#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/skeleton/overlap/extension.h"

namespace purnel {

namespace {

double turn_angle_at(const RailTable& line, double along, double window) {
  Point here = point_at_length(line, along);
  return angle_between(unit(here - point_at_length(line, along - window)),
                       unit(point_at_length(line, along + window) - here));
}

/// 0 near the ends, and in a bend that is sharp only when seen from afar.
double corner_turn(const RailTable& line, double along, double half_width, const Boundary& boundary) {
  constexpr double least_near_turn = 0.65;
  // This also keeps the wider window below on the line, as `here` is at most `half_width`.
  if (2 * half_width > along || 2 * half_width > line.total() - along) return 0;
  double here = std::clamp(distance_to_boundary(point_at_length(line, along), boundary), 1.0, half_width);
  // With the outline 10 away, the near look uses chords of 7 and the far one chords of 20, whose
  // angle is the result.
  return turn_angle_at(line, along, 0.7 * here) < least_near_turn ? 0 : turn_angle_at(line, along, 2 * here);
}

/// The arc length of the sharpest place in every stretch that turns sharply; the last of equals.
std::vector<double> find_corners(const RailTable& line, double half_width, const Boundary& boundary) {
  constexpr double least_turn = 0.8;
  std::vector<double> corners;
  double sharpest = 0;  // of the stretch at hand; 0 between stretches
  for (double along = 0; along <= line.total(); ++along) {
    double turn = corner_turn(line, along, half_width, boundary);
    if (!(turn > least_turn)) {
      sharpest = 0;
    } else if (turn >= sharpest) {
      // A `sharpest` above 0 means that the last corner listed is of this same stretch and gives
      // way. Turns of 0.9, 1.2, 1.2 and 1.0 leave one corner, at the second 1.2.
      if (sharpest > 0) corners.pop_back();
      corners.push_back(along);
      sharpest = turn;
    }
  }
  return corners;
}

Polyline stretch_of(const RailTable& line, double from, double to) {
  constexpr double same_place = 1e-9;
  Polyline points = {point_at_length(line, from)};
  for (std::size_t i = 1; i < line.points.size() && line.lengths[i] < to - same_place; ++i)
    if (line.lengths[i] > from + same_place) points.push_back(line.points[i]);
  points.push_back(point_at_length(line, to));
  return points;
}

// The direction is that of the chord over the last two half-widths, or over the whole piece if
// that is shorter. With no outline in reach the piece ends at the corner.
void extend_piece_end(double half_width, const Boundary& boundary, Polyline& points) {
  Point before = polyline_point_at(points, std::fmax(polyline_length(points) - 2 * half_width, 0));
  extend_to_outline(points, unit(points.back() - before), 8 * half_width, boundary);
}

}  // namespace

std::vector<BranchCentreline> corner_pieces(const BranchCentreline& line, const Boundary& boundary) {
  // Nothing shorter can have a corner: `corner_turn` wants two half-widths to either end, and a
  // half-width is 2 at least, which makes 4 + 4.
  constexpr double shortest_cut = 8;
  RailTable table = rail_table(line.points);
  if (is_loop(line.points) || table.total() < shortest_cut) return {line};
  double half_width = std::fmax(2, distance_to_boundary(point_at_length(table, table.total() / 2), boundary));
  std::vector<double> corners = find_corners(table, half_width, boundary);
  if (corners.empty()) return {line};

  std::vector<BranchCentreline> pieces;
  for (std::size_t i = 0; i <= corners.size(); ++i) {
    bool is_first = i == 0, is_last = i == corners.size();
    Polyline points = stretch_of(table, is_first ? 0 : corners[i - 1], is_last ? table.total() : corners[i]);
    if (!is_last) extend_piece_end(half_width, boundary, points);
    if (!is_first) {
      // Only the last point can be extended, so the piece is turned round and back.
      std::ranges::reverse(points);
      extend_piece_end(half_width, boundary, points);
      std::ranges::reverse(points);
    }
    EndLink tip{EndLink::Kind::Tip};
    pieces.push_back({is_first ? line.start : tip, is_last ? line.end : tip, std::move(points), line.discs});
  }
  return pieces;
}

}  // namespace purnel
