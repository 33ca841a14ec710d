#include "design/joining/letter_bridges.h"

#include <algorithm>
#include <cmath>

#include "design/searches/bridge_ends.h"
#include "design/searches/piece_ref.h"
#include "geom/needle_points.h"

namespace purnel {

namespace {

// A run that satin is to cover: how long its stitches are, and how far they may cut the column's bends.
constexpr double hidden_stitch = 25;
constexpr double midline_tolerance = 2;

double longest_step(std::span<const Point> points) {
  double longest = 0;
  for (std::size_t i = 1; i < points.size(); ++i)
    longest = std::fmax(longest, distance(points[i - 1], points[i]));
  return longest;
}

Point segment_midpoint(const Polyline& points, std::size_t segment) {
  return (points.at(segment) + points.at(segment + 1)) / 2;
}

/// A running stitch along the middles of stitches `first` to `last`, forwards or backwards: under a zig-zag,
/// along its centre line.
Polyline stitch_midline(const Polyline& points, std::size_t first, std::size_t last, double min_last) {
  Polyline middles;
  for (std::size_t i = std::min(first, last); i <= std::max(first, last); ++i)
    middles.push_back(segment_midpoint(points, i));
  if (first > last) std::ranges::reverse(middles);
  Polyline run = stitch_along_polyline(middles, hidden_stitch, midline_tolerance);
  if (run.size() > 2 && distance(run[run.size() - 2], run.back()) < min_last) run.erase(run.end() - 2);
  return run;
}

/// Takes off the last points that are too near the one that follows, as long as that stays in reach.
void trim_run_tail(double limit, Polyline& run, Point target) {
  while (run.size() >= 2 && distance(run.back(), target) < limit &&
         distance(run[run.size() - 2], target) <= hidden_stitch)
    run.pop_back();
}

/// From a point of a column along its middle as far as stitch `last`, from where `target` is next.
Polyline hidden_run(const Polyline& points, std::size_t from, std::size_t last, Point target,
                    double shortest) {
  Polyline run = stitch_midline(points, from, last, shortest);
  run.insert(run.begin(), points[from]);
  trim_run_tail(shortest, run, target);
  return run;
}

/// Of the same column and letter; it is sewn forwards only.
StitchPiece piece_like(const StitchPiece& whole, Polyline points, std::size_t covered_head) {
  StitchPiece piece = one_way_piece(std::move(points));
  piece.covered_head = covered_head;
  piece.part = whole.part;
  piece.direction = whole.direction;
  piece.letter = whole.letter;
  return piece;
}

/// The column as two pieces that both end at one of its points: its head, and the way to its end and back.
PieceGroup tail_with_end_point(const StitchPiece& piece, std::size_t exit, double shortest) {
  const Polyline& points = sewn_points(piece, false);
  auto at_exit = points.begin() + static_cast<std::ptrdiff_t>(exit);
  Polyline excursion = hidden_run(points, exit, points.size() - 2, points.back(), shortest);
  std::size_t outwards = excursion.size();
  std::reverse_copy(at_exit, points.end(), std::back_inserter(excursion));

  PieceGroup parts = {piece_like(piece, {points.begin(), at_exit + 1}, piece.covered_head),
                      piece_like(piece, std::move(excursion), outwards)};
  parts.back().direction = !*piece.direction;
  return parts;
}

/// Which of a column's top stitches, the first or the last, lies where the sewing of the column begins: its
/// underlay may leave the needle at the far end. In a short column either will do, and the one nearer to
/// `entry` is taken.
std::size_t side_of_start(const StitchPiece& piece, std::size_t entry) {
  const Polyline& points = sewn_points(piece, false);
  std::size_t first = std::max<std::size_t>(piece.covered_head, 1), last = points.size() - 2;
  double from_first = distance(segment_midpoint(points, first), points.front());
  double from_last = distance(segment_midpoint(points, last), points.front());
  if (std::max(from_first, from_last) <= hidden_stitch) return entry - first > last - entry ? last : first;
  return from_last < from_first ? last : first;
}

StitchPiece entered_at(const StitchPiece& piece, std::size_t entry, double shortest) {
  const Polyline& points = sewn_points(piece, false);
  Polyline way = hidden_run(points, entry, side_of_start(piece, entry), points.front(), shortest);
  std::size_t covered = way.size() + piece.covered_head;
  way.insert(way.end(), points.begin(), points.end());
  return piece_like(piece, std::move(way), covered);
}

Bank bank_of(const StitchPiece& piece) {
  return {sewn_points(piece, false), piece.covered_head, piece.direction.has_value()};
}

/// What is sewn in place of the two; none when they stay as they are.
std::optional<PieceGroup> bridged(const StitchPiece& left, const StitchPiece& next, double within,
                                  const PlanSettings& settings) {
  Bank from = bank_of(left), to = bank_of(next);
  std::optional<BridgeEnds> ends = nearest_bridge_ends(from, to, within);
  if (!ends || (!ends->leaves && !ends->enters)) return std::nullopt;  // end to start is the ordinary join
  if (!(distance(from.points.back(), to.points.front()) > settings.hop)) return std::nullopt;

  double shortest = 2 * std::fmax(settings.min_stitch, 1);
  PieceGroup pieces = ends->leaves ? tail_with_end_point(left, *ends->leaves, shortest) : PieceGroup{left};
  pieces.push_back(ends->enters ? entered_at(next, *ends->enters, shortest) : next);

  double longest = std::max({longest_step(from.points), longest_step(to.points), hidden_stitch}) + 1e-6;
  auto fits = [longest](const StitchPiece& piece) {
    return longest_step(sewn_points(piece, false)) <= longest;
  };
  if (!std::ranges::all_of(pieces, fits)) return std::nullopt;
  return pieces;
}

}  // namespace

PieceGroup bridge_letters(PieceGroup pieces, std::span<const std::optional<double>> join_distance,
                          const PlanSettings& settings) {
  PieceGroup sewn;
  for (StitchPiece& next : pieces) {
    std::optional<PieceGroup> bridge;
    if (!sewn.empty() && sewn.back().letter && next.letter && sewn.back().letter != next.letter) {
      // A gap belongs to the letter before it in the text, from whichever side the thread comes.
      if (std::optional<double> within = join_distance[std::min(*sewn.back().letter, *next.letter)])
        bridge = bridged(sewn.back(), next, *within, settings);
    }
    if (bridge) {
      sewn.pop_back();
      std::ranges::move(*bridge, std::back_inserter(sewn));
    } else {
      sewn.push_back(std::move(next));
    }
  }
  return sewn;
}

}  // namespace purnel
