/*
 * Fits a chain of cubics to a run of points by splitting and then merging. A run is fitted with
 * one cubic by least squares; if that strays too far, the run is cut near the worst point and both
 * parts are fitted with a common tangent there. Afterwards neighbouring pieces are joined again
 * wherever one cubic does for both, and nearly straight ones are stored as lines. Inside, both end
 * tangents point into the run, so the one at the end is the reverse of the direction of travel.
 */
#include "geom/curves/fit_run.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "geom/curves/least_squares.h"
#include "geom/segment.h"

namespace purnel {
namespace {

constexpr int newton_rounds = 6;
constexpr int deepest_split = 40;
constexpr double longest_handle = 4;   // in chords
constexpr double straightness = 0.05;  // in tolerances

/// A cubic for the points of a run from `first` to `last`.
struct FittedPiece {
  std::size_t first = 0;
  std::size_t last = 0;
  FitCubic cubic;
};

/// A cubic, how far it strays, and at which point it does.
struct CubicFit {
  FitCubic cubic;
  double error = 0;
  std::size_t split = 0;
};

double angle_of_units(Point a, Point b) {
  // Rounding can push the product of two unit vectors slightly past 1, where `acos` would give
  // NaN.
  return std::acos(std::clamp(dot(a, b), -1.0, 1.0));
}

/// How far an arc that turns by so much lies from its chord: a curve may do the same without being wrong.
double bulge(double angle, double chord) {
  // The height of a flat arc over its chord: a turn of 0.4 over a chord of 10 allows 0.4 * 10 / 8
  // = 0.5.
  return angle * chord / 8;
}

// Takes the largest error at the points and between them. `parameters` holds one entry for each
// point; a fit without any error names the middle of the run as its split.
CubicFit fit_error(std::span<const Point> run, const FitCubic& cubic, std::span<const double> parameters) {
  CubicFit fit{cubic, 0, run.size() / 2};
  auto note = [&](double error, std::size_t split) {
    if (error > fit.error) fit = {cubic, error, split};
  };
  for (std::size_t i = 0; i < run.size(); ++i) note(distance(cubic.at(parameters[i]), run[i]), i);

  // A cubic can meet all points and still swing out between them.
  double turn_before = 0;
  for (std::size_t i = 0; i + 1 < run.size(); ++i) {
    // The last stretch has no point after it, so only the turn at its start counts.
    const double turn_after = i + 2 < run.size() ? turn_angle_at(run[i], run[i + 1], run[i + 2]) : 0;
    const Point middle = cubic.at((parameters[i] + parameters[i + 1]) / 2);
    const double allowance = bulge(std::fmax(turn_before, turn_after), distance(run[i], run[i + 1]));
    // The first point can't be a split, so a swing in the first stretch is put down to the second
    // point.
    note(distance_to_segment(middle, run[i], run[i + 1]) - allowance, std::max<std::size_t>(i, 1));
    turn_before = turn_after;
  }
  return fit;
}

CubicFit fit_one_cubic(std::span<const Point> run, EndTangents tangents) {
  // Keeps handles in proportion to the chord; the small addend leaves a limit above 0 when the run
  // ends where it began.
  const double limit = longest_handle * distance(run.front(), run.back()) + 1e-9;
  std::vector<double> parameters = chord_length_parameters(run);
  // Reads `parameters` afresh on each call, so it must run again after they are improved.
  auto attempt = [&] {
    return fit_error(run, least_squares_cubic(run, parameters, tangents, limit), parameters);
  };
  CubicFit best = attempt();
  for (int round = 0; round < newton_rounds; ++round) {
    improve_parameters(run, best.cubic, parameters);
    const CubicFit next = attempt();
    // Stops at the first round that doesn't help, and also when the error is NaN. The parameters
    // have moved on by then, but `best` still holds the better cubic.
    if (!(next.error < best.error)) break;
    best = next;
  }
  return best;
}

/// Along the tangents, unless that leads too far from the line between the two.
FitCubic fit_two_points(std::span<const Point> run, EndTangents tangents, double tolerance) {
  const double chord = distance(run[0], run[1]);
  const FitCubic cubic = with_handles(run, tangents, chord / 3, chord / 3);
  // The end tangent is turned round to compare directions of travel: if both agree the angle is 0,
  // and only the tolerance is allowed.
  const double allowance = tolerance + bulge(angle_of_units(tangents.start, -tangents.end), chord);
  for (int eighth = 1; eighth < 8; ++eighth) {
    // One sample too far out is enough to fall back to a plain line, whose controls lie on its
    // ends.
    if (distance_to_segment(cubic.at(eighth / 8.0), run[0], run[1]) > allowance)
      return {run[0], run[0], run[1], run[1]};
  }
  return cubic;
}

/// `first` is the number that the first of these points has in the whole run.
void fit_cubics_recursive(std::span<const Point> run, std::size_t first, EndTangents tangents,
                          double tolerance, std::vector<FittedPiece>& pieces, int depth) {
  const std::size_t count = run.size();
  // Two points can't be split any further, so this also bounds the recursion.
  if (count == 2) return pieces.push_back({first, first + 1, fit_two_points(run, tangents, tolerance)});
  const CubicFit fit = fit_one_cubic(run, tangents);
  if (depth > deepest_split || fit.error <= tolerance)
    return pieces.push_back({first, first + count - 1, fit.cubic});

  // Leaves about a third of the run on either side, so that a bad point near an end doesn't cut
  // off slivers. With 10 points the split lies from 3 to 6; with 3 points it is 1. It is thus
  // never an end, and the next line can read both neighbours.
  const std::size_t split = std::clamp(fit.split, count / 3, count - 1 - count / 3);
  // Both parts get this direction, reversed for the left one, so that the curve passes the split
  // smoothly. Where the two neighbours coincide there is none, and the start's is used.
  const Point onwards = direction_of(run[split + 1] - run[split - 1]).value_or(tangents.start);
  // The point at the split belongs to both parts. The left part goes first, which keeps `pieces`
  // in the order of the run.
  fit_cubics_recursive(run.first(split + 1), first, {tangents.start, -onwards}, tolerance, pieces, depth + 1);
  fit_cubics_recursive(run.subspan(split), first + split, {onwards, tangents.end}, tolerance, pieces,
                       depth + 1);
}

std::optional<Point> start_direction(const FitCubic& cubic) {
  // A control that lies on the start gives no direction, so the next one ahead is tried; for a
  // plain line that ends up as the chord.
  for (Point ahead : {cubic.control1, cubic.control2, cubic.end}) {
    if (std::optional<Point> direction = direction_of(ahead - cubic.start)) return direction;
  }
  return std::nullopt;
}

/// Grows `piece` over the next one, if one cubic does for both.
bool merge(std::span<const Point> run, FittedPiece& piece, const FittedPiece& next, double tolerance) {
  // The outer directions are taken from the cubics as they are, so that a merged piece still meets
  // its own neighbours at the same angle. Reversing `next` gives the one that points back into the
  // run.
  const EndTangents tangents = {start_direction(piece.cubic).value_or(Point{1, 0}),
                                start_direction(next.cubic.reversed()).value_or(Point{-1, 0})};
  // Both `first` and `last` belong to their pieces, hence the 1. On failure `piece` is left
  // untouched, and the caller keeps `next` apart.
  const CubicFit fit = fit_one_cubic(run.subspan(piece.first, next.last - piece.first + 1), tangents);
  if (!(fit.error <= tolerance)) return false;
  piece = {piece.first, next.last, fit.cubic};
  return true;
}

std::vector<FittedPiece> fit_cubics_with_tangents(std::span<const Point> run, EndTangents tangents,
                                                  double tolerance) {
  // A tolerance of 0 would have rounding errors split everything down to pairs; `fmax` also
  // replaces a NaN.
  tolerance = std::fmax(tolerance, 1e-9);
  std::vector<FittedPiece> pieces;
  fit_cubics_recursive(run, 0, tangents, tolerance, pieces, 0);
  // A piece that has grown is tried again with the one after it. Passes repeat until one merges
  // nothing; since each earlier one shrinks the list, this ends.
  for (std::size_t before = 0; pieces.size() != before;) {
    before = pieces.size();
    std::vector<FittedPiece> merged;
    for (const FittedPiece& piece : pieces) {
      if (merged.empty() || !merge(run, merged.back(), piece, tolerance)) merged.push_back(piece);
    }
    pieces = std::move(merged);
  }
  return pieces;
}

/// From an end into the run: that of the parabola through three points where they run nearly straight.
std::optional<Point> estimated_tangent(Point end, Point second, std::optional<Point> third) {
  const std::optional<Point> chord = direction_of(second - end);
  if (!chord || !third) return chord;
  const std::optional<Point> long_chord = direction_of(*third - end);
  if (!long_chord) return std::nullopt;
  const double near = distance(end, second), far = distance(second, *third);
  // Where the line bends by more than about 18 degrees, or two points nearly coincide, the
  // parabola would be a poor guide, and the chord is used.
  if (dot(*long_chord, *chord) < 0.95 || near < 1e-9 || far < 1e-9) return chord;
  // The parabola's derivative at `end`, with the distances as its parameter. If both are 1, the
  // weights are 2 for `second`, -1.5 for `end` and -0.5 for `third`; they add up to 0, so the
  // result is a direction that doesn't depend on where the points lie.
  const std::optional<Point> parabola =
      direction_of((near + far) / (near * far) * second - (2 * near + far) / (near * (near + far)) * end -
                   near / (far * (near + far)) * *third);
  return parabola && dot(*parabola, *chord) > 0.9 ? parabola : chord;
}

// Being close to the chord's line isn't enough: a control beyond either end could make the curve
// overshoot. Without a chord to measure along, both controls must lie near the start.
bool lies_on_its_chord(const FitCubic& cubic, double reach) {
  const double chord = distance(cubic.start, cubic.end);
  auto is_near = [&](Point control) {
    const Point way = control - cubic.start;
    if (chord < 1e-12) return length(way) <= reach;
    const Point along = (cubic.end - cubic.start) / chord;
    return dot(way, along) >= -reach && dot(way, along) <= chord + reach &&
           std::abs(cross(way, along)) <= reach;
  };
  return is_near(cubic.control1) && is_near(cubic.control2);
}

}  // namespace

void fit_run(std::span<const Point> run, std::optional<Point> start_tangent, std::optional<Point> end_tangent,
             double tolerance, std::vector<FitCubic>& cubics) {
  const std::size_t count = run.size();
  if (count < 2) return;
  // With two points there is no third, and the estimate falls back to the chord.
  auto third = [&](std::size_t index) { return count > 2 ? std::optional(run[index]) : std::nullopt; };
  EndTangents tangents;
  tangents.start =
      start_tangent ? *start_tangent : estimated_tangent(run[0], run[1], third(2)).value_or(Point{1, 0});
  // A given tangent follows the direction of travel and is turned to point into the run; an
  // estimated one already does, as it is taken from the end backwards.
  tangents.end =
      end_tangent
          ? -*end_tangent
          : estimated_tangent(run[count - 1], run[count - 2], third(count - 3)).value_or(-tangents.start);
  for (const FittedPiece& piece : fit_cubics_with_tangents(run, tangents, tolerance)) {
    const FitCubic& cubic = piece.cubic;
    // Handles are dropped for such pieces, so that `FitCubic::is_line` recognises them.
    const bool is_line = lies_on_its_chord(cubic, straightness * tolerance);
    cubics.push_back(is_line ? FitCubic{cubic.start, cubic.start, cubic.end, cubic.end} : cubic);
  }
}

std::optional<Point> direction_of(Point way) {
  const double size = length(way);
  // Negated so that a NaN length is rejected too; infinite ones need the second test.
  if (!(size > 1e-12) || !std::isfinite(size)) return std::nullopt;
  return way / size;
}

double turn_angle_at(Point before, Point point, Point after) {
  const std::optional<Point> in = direction_of(point - before), out = direction_of(after - point);
  return in && out ? angle_of_units(*in, *out) : 0;
}

}  // namespace purnel
