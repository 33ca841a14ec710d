/*
 * Straightens and extends a raw centre line, then spaces its points evenly and smooths it. The
 * steps build on each other: points inside joint discs are dropped first, so that the ends are
 * measured on a line already free of those bends, and the gaps this leaves are filled when the
 * line is resampled. Smoothing comes last because its window counts points, which equals a length
 * only once they lie about one unit apart. One unit is 0.1 mm throughout.
 */
#include "stitch/satin/skeleton/overlap/prepared_piece.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/median.h"
#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/skeleton/overlap/corner_pieces.h"
#include "stitch/satin/skeleton/overlap/extension.h"

namespace purnel {

namespace {

/// A line that passes through the disc just once goes straight across it.
void skip_disc(Polyline& points, const JointDisc& disc) {
  auto is_inside = [&disc](Point point) { return is_in_disc(point, disc); };
  // The points go only if the line starts outside the disc, comes out again and doesn't return. A
  // line that ends in the disc keeps them, as its end is dealt with separately.
  auto first = std::ranges::find_if(points, is_inside);
  auto after = std::find_if_not(first, points.end(), is_inside);
  if (first != points.begin() && after != points.end() && std::none_of(after, points.end(), is_inside))
    points.erase(first, after);
}

/// Replaces the last stretch, which thinning has bent towards the junction, by a straight one that reaches
/// 0.4 mm into its disc.
std::optional<StraightEnd> straighten_end(Polyline& points, double half_width) {
  constexpr double overlap = 4;
  Point end = points.back();
  std::vector<double> lengths = rail_table(points).lengths;
  // With a length of 100 and a half-width of 10, the last 13 are cut and the direction is taken
  // between 67 and 87. If the old end lay straight ahead, the new one is at 87 + (13 - 10 + 4) =
  // 94, which is 4 inside a disc of radius 10 round the old end. A short line loses at most 0.4 of
  // its length.
  double kept = lengths.back() - std::fmin(0.4 * lengths.back(), 1.3 * half_width);
  Point from = polyline_point_at(points, kept);
  Point outward = unit(from - polyline_point_at(points, std::fmax(kept - 2 * half_width, 0)));
  // Leaves the points untouched, so the caller still has a usable line.
  if (!is_direction(outward)) return std::nullopt;

  while (points.size() > 2 && lengths[points.size() - 1] > kept) points.pop_back();
  points.push_back(from);
  points.push_back(from + outward * std::fmax(distance(from, end) - half_width + overlap, overlap));
  return StraightEnd{points.back(), outward};
}

/// At the line's last point.
std::optional<StraightEnd> finish_end(Polyline& points, const EndLink& link, const Boundary& boundary,
                                      std::span<const ChordCut> cuts) {
  using enum EndLink::Kind;
  // At least 1, so that the reaches derived from it don't vanish where the line touches the
  // outline.
  double half_width = std::fmax(distance_to_boundary(points.back(), boundary), 1);
  if (link.kind == Tip) {
    Point before = polyline_point_at(points, std::fmax(polyline_length(points) - 4, 0));
    extend_to_outline(points, unit(points.back() - before), 2.6 * half_width, boundary);
    return std::nullopt;
  }
  // A flat end for which the extension reports failure is treated below like an end in a joint.
  if (link.kind == Flat && extend_to_outline(points, link.direction, 2.6 * half_width, boundary))
    return std::nullopt;

  std::optional<StraightEnd> straight = straighten_end(points, half_width);
  // Beyond a crossing the stroke is another piece's to sew.
  bool has_partner = link.kind == AtCut && link.cut < cuts.size() && cuts[link.cut].straight_pair;
  // This moves the line's end but not `straight->point`, which goes on telling where the other
  // column was entered.
  if (straight && !has_partner) extend_to_outline(points, straight->outward, 8 * half_width + 40, boundary);
  return straight;
}

Polyline at_even_steps(const Polyline& points) {
  RailTable table = rail_table(points);
  // A length of 25.4 gives 26 steps of about 0.98, and so 27 points. Even the shortest line gets
  // three.
  double steps = std::fmax(std::ceil(table.total()), 2);
  Polyline even;
  for (double step = 0; step <= steps; ++step)
    even.push_back(point_at_length(table, step * table.total() / steps));
  return even;
}

/// In points to either side: the shape's median half-width.
std::size_t smoothing_window(const Polyline& points, const Boundary& boundary) {
  // Each fourth point is enough for a median. With points about one unit apart, a half-width
  // serves directly as a number of points.
  std::vector<double> half_widths;
  for (std::size_t i = 0; i < points.size(); i += 4)
    half_widths.push_back(distance_to_boundary(points[i], boundary));
  return std::clamp<std::size_t>(to_count<std::size_t>(std::round(upper_median(half_widths))), 2, 40);
}

/// A moving mean. On an open line its window shrinks towards the ends, which so stay in place.
Polyline smoothed(const Polyline& points, std::size_t window, bool closed) {
  std::size_t count = points.size();
  Polyline means;
  for (std::size_t i = 0; i < count; ++i) {
    std::size_t half = closed ? window : std::min({window, i, count - 1 - i});
    // Taking the remainder first keeps the unsigned difference from going below zero: with 10
    // points, i = 1 and half = 3 the window starts at 8.
    std::size_t at = (i + count - half % count) % count;
    Point sum;
    for (std::size_t k = 0; k <= 2 * half; ++k, at = at + 1 == count ? 0 : at + 1) sum += points[at];
    means.push_back(sum / static_cast<double>(2 * half + 1));
  }
  return means;
}

}  // namespace

std::optional<PreparedCentreline> prepare_piece(const Boundary& boundary, std::span<const ChordCut> cuts,
                                                const BranchCentreline& piece) {
  constexpr double shortest = 4;
  Polyline points = piece.points;
  if (points.size() < 2) return std::nullopt;
  PreparedCentreline prepared;
  prepared.closed = is_loop(points);
  for (const JointDisc& disc : piece.discs) skip_disc(points, disc);
  if (!prepared.closed) {
    // `finish_end` works on the last point only, so the line is turned round for its start and
    // then back again. The stored point and direction don't depend on the order of the points.
    std::ranges::reverse(points);
    prepared.straight_start = finish_end(points, piece.start, boundary, cuts);
    std::ranges::reverse(points);
    prepared.straight_end = finish_end(points, piece.end, boundary, cuts);
  }
  points = at_even_steps(points);
  prepared.points = smoothed(points, smoothing_window(points, boundary), prepared.closed);
  prepared.length = polyline_length(prepared.points);
  // Written as a negation so that a length that is not a number is refused too.
  if (!(prepared.length >= shortest)) return std::nullopt;
  return prepared;
}

}  // namespace purnel
