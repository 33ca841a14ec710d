/*
 * Fits a closed ring in up to three attempts, each plainer than the last. An attempt resamples the
 * ring, finds where it breaks, and fits either the runs between breaks or, without any, a whole
 * circle or one closed curve. The first two attempts must stay near a prepared copy of the ring in
 * both directions; the third is returned without that check and counted as a fallback, so that the
 * caller can check it.
 */
#include "tracer/curves/restore.h"

#include <algorithm>
#include <numbers>

#include "tracer/curves/corners.h"
#include "tracer/curves/fit_cubics.h"
#include "tracer/curves/lines_and_arcs.h"
#include "tracer/curves/nearness.h"
#include "tracer/curves/sampling.h"
#include "tracer/curves/smoothing.h"
#include "tracer/curves/turns.h"

namespace purnel {
namespace {

/// A result is sampled this much more finely than the ring that it is checked against.
constexpr double check_step_share = 0.3;
/// A ring of fewer points turns sharply everywhere.
constexpr std::size_t least_points_for_breaks = 8;

/// The points against which a result is checked.
Ring prepared_ring(std::span<const Point> ring, const TraceTuning& tuning) {
  // The points are spaced wider than the samples: a check step of 0.3 gives a spacing of 1.
  std::optional<Resampled> even = resample_ring(ring, tuning.check_step / check_step_share);
  if (!even) return {ring.begin(), ring.end()};
  if (!tuning.exact_smoothing) return std::move(even->points);
  // Exact smoothing moves the fitted curve off the raw points, so the points to compare with are
  // smoothed by the same amount.
  return smooth_ring(even->points, tuning.smoothing / even->spacing);
}

/// One curve all round, smooth also where it starts. Empty when there is none.
CubicChain fit_closed_curve(Ring ring, double tolerance) {
  CubicChain chain;
  // The direction across the start, from its neighbour before to its neighbour after. Needs two
  // points; `at` throws otherwise.
  Point tangent = unit(ring.at(1) - ring.back());
  if (tangent == Point{} || !(tolerance > 0) || !is_finite(ring)) return chain;
  ring.push_back(ring.front());
  // End tangents point into the run, so the far end takes the opposite of the same direction, and
  // the curve passes through its start without a kink.
  fit_cubics(ring, {tangent, -tangent}, tolerance, chain);
  return chain;
}

/// Restores the ring's corners, and gives them together with its other sharp turns, in rising order.
std::vector<std::size_t> sharpen_and_break(Resampled& ring, const TraceTuning& tuning, RestoreStats& stats) {
  // A smoothed copy for measuring turns; the ring itself stays unsmoothed for the fit.
  Ring calm = smooth_ring(ring.points, light_smoothing(ring.spacing));
  std::vector<std::size_t> breaks;
  if (tuning.corners) {
    SharpenedRing sharpened = restore_corners(ring, calm, *tuning.corners);
    if (!sharpened.corners.empty()) {
      // Both lists take the sharpened points, so that corners and turns index the same ring.
      // Smoothing again here would round the corners just restored.
      calm = ring.points = std::move(sharpened.points);
      breaks = std::move(sharpened.corners);
      stats.corners_restored += breaks.size();
    }
  }
  if (calm.size() >= least_points_for_breaks) {
    std::size_t window = std::max<std::size_t>(ring.steps_in(tuning.break_span), 2);
    for (std::size_t turn : find_breaks(calm, true, window, tuning.break_angle)) breaks.push_back(turn);
  }
  // A corner is likely to be found again as a turn, and a repeated break would make a run of one
  // point. `unique` only drops neighbours, hence the sort.
  std::ranges::sort(breaks);
  breaks.erase(std::unique(breaks.begin(), breaks.end()), breaks.end());
  return breaks;
}

CubicChain fit_between_breaks(Resampled ring, std::vector<std::size_t> breaks, const TraceTuning& tuning,
                              RestoreStats& stats) {
  // The ring goes on to its first break once more, so that the last piece is a run like any other.
  Ring& points = ring.points;
  // With 100 points and breaks at 20 and 70 this adds 120, and points 0 to 20 are repeated as 100
  // to 120. The runs are then 20 to 70 and 70 to 120. A single break gives one run all round.
  // Needs a break.
  breaks.push_back(points.size() + breaks.front());
  for (std::size_t i = 0; i <= breaks.front(); ++i) points.push_back(points[i]);

  CubicChain chain;
  for (std::size_t i = 1; i < breaks.size(); ++i) {
    fit_piece(std::span(points).subspan(breaks[i - 1], breaks[i] - breaks[i - 1] + 1),
              tuning.smoothing / ring.spacing, tuning, stats, chain);
  }
  return chain;
}

CubicChain fit_unbroken(const Resampled& ring, const TraceTuning& tuning, RestoreStats& stats) {
  Ring smooth = smooth_ring(ring.points, tuning.smoothing / ring.spacing);
  std::optional<FittedCircle> circle = tuning.primitives ? fit_circle(smooth) : std::nullopt;
  if (circle && circle->radius > least_arc_radius && circle->deviation < tuning.arc_deviation) {
    ++stats.circles;
    // Only the start and the direction are used. The points stop one step short of closing, so
    // their own sweep would leave a gap, and a full turn replaces it.
    auto [start, end] = arc_sweep(smooth, circle->centre);
    double turn = 2 * std::numbers::pi;
    return arc_to_cubics(circle->centre, circle->radius, start, end < start ? start - turn : start + turn);
  }
  return fit_closed_curve(std::move(smooth), tuning.fit_tolerance);
}

bool stays_near(const CubicChain& chain, std::span<const Point> prepared, const TraceTuning& tuning) {
  // An empty chain has to be refused here, because it has no samples that could fail the first
  // test below.
  if (chain.empty() || !is_finite(chain)) return false;
  std::vector<Point> samples = sample_cubics(chain, tuning.check_step);
  return all_points_near(samples, prepared, tuning.check_distance) &&
         all_points_near(prepared, samples, tuning.check_distance);
}

/// One attempt. Only one that succeeds adds to `stats`.
std::optional<CubicChain> restore_pass(std::span<const Point> ring, std::span<const Point> prepared,
                                       const TraceTuning& tuning, RestoreStats& stats) {
  std::optional<Resampled> even = resample_ring(ring, tuning.resample_step);
  if (!even) return std::nullopt;
  // Counts go to a copy, so a failed attempt leaves the caller's untouched.
  RestoreStats counted = stats;
  std::vector<std::size_t> breaks = sharpen_and_break(*even, tuning, counted);
  CubicChain chain = breaks.empty()
                         ? fit_unbroken(*even, tuning, counted)
                         : fit_between_breaks(std::move(*even), std::move(breaks), tuning, counted);
  if (!stays_near(chain, prepared, tuning)) return std::nullopt;
  stats = counted;
  return chain;
}

}  // namespace

std::optional<CubicChain> restore_ring(std::span<const Point> ring, const TraceTuning& tuning,
                                       RestoreStats& stats) {
  if (ring.size() < 3 || !is_finite(ring)) return std::nullopt;
  Ring prepared = prepared_ring(ring, tuning);
  if (auto chain = restore_pass(ring, prepared, tuning, stats)) return chain;

  // Restored corners, lines, arcs and circles are given up, but the ring is still cut at its sharp
  // turns.
  TraceTuning curves_only = tuning;
  curves_only.corners.reset();
  curves_only.primitives = false;
  if (auto chain = restore_pass(ring, prepared, curves_only, stats)) return chain;

  // Counted before the fit, so the count rises even when no curve comes of it.
  ++stats.fallbacks;
  // Fits the ring's own points, neither resampled nor smoothed.
  CubicChain plain = fit_closed_curve({ring.begin(), ring.end()}, tuning.fit_tolerance);
  if (plain.empty() || !is_finite(plain)) return std::nullopt;
  return plain;
}

}  // namespace purnel
