/*
 * Turns a traced edge into a chain of cubics whose shape shouldn't depend on which way the caller
 * walked it. The points are copied into canonical order, fitted by the ring or the polyline
 * fitter, and the result is measured against them. A chain that strays gives way to straight
 * sides, and one too short to make an outline is fitted again with tighter tolerances, then with
 * plainer methods. Axis snapping follows the check for straying, and turning the chain back to the
 * caller's direction comes last, so that all choices before it are made in canonical order.
 */
#include "tracer/curves/fit_edges.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/numbers.h"
#include "geom/ring.h"
#include "tracer/curves/fit_cubics.h"
#include "tracer/curves/nearness.h"
#include "tracer/curves/pieces.h"
#include "tracer/curves/polygons.h"
#include "tracer/curves/restore.h"
#include "tracer/curves/sampling.h"
#include "tracer/curves/smoothing.h"
#include "tracer/curves/snap_axes.h"

namespace purnel {
namespace {

// In pixels.
constexpr double reference_spacing = 0.5;
constexpr double sample_step = 0.25;
constexpr double fine_sample_step = 0.1;
constexpr double most_straying = 1.5;
/// In square pixels. Less is rounding.
constexpr double least_area = 1e-8;
/// In square pixels. A refit that encloses less has collapsed.
constexpr double least_refit_area = 0.25;
/// By how much the tolerance is divided in each retry.
constexpr double tightenings[] = {1.5, 2.25, 3.375};

// The ends decide if they differ: a line from (3, 0) to (1, 0) is backwards. If they coincide, the
// second point and the last but one decide; in a loop of three points these are the same point, so
// there is nothing to turn. Needs a point.
bool runs_backwards(std::span<const Point> line) {
  if (comes_before(line.back(), line.front())) return true;
  if (comes_before(line.front(), line.back())) return false;
  return line.size() >= 4 && comes_before(line[line.size() - 2], line[1]);
}

/// Whether the chain leaves the points, smoothed if the fit smoothed them in earnest.
bool strays(const CubicChain& chain, std::span<const Point> points, bool closed, const TraceTuning& tuning) {
  // Even spacing matters because nearness is measured to points, not to the sides between them:
  // the middle of a long side would otherwise count as straying.
  std::optional<Resampled> even =
      closed ? resample_ring(points, reference_spacing) : resample_at_equal_steps(points, reference_spacing);
  if (even && tuning.exact_smoothing) {
    // Smoothing is given in pixels but sigma counts points: 1 pixel at a spacing of 0.5 is a sigma
    // of 2.
    double sigma = tuning.smoothing / even->spacing;
    even->points = closed ? smooth_ring(even->points, sigma) : smooth_polyline(even->points, sigma);
  }
  return !all_points_near(sample_cubics(chain, sample_step), even ? even->points : points, most_straying);
}

TraceTuning tightened(TraceTuning tuning, double divisor) {
  tuning.fit_tolerance /= divisor;
  tuning.line_deviation = std::fmin(tuning.line_deviation, tuning.fit_tolerance);
  tuning.arc_deviation = std::fmin(tuning.arc_deviation, tuning.fit_tolerance);
  return tuning;
}

// Never below 0.75 pixels: a tolerance of 0.2 gives 0.75, one of 1 gives 1.5. The retries pass the
// untightened tuning, so a tighter fit isn't judged more strictly.
double acceptable_distance(const TraceTuning& tuning) {
  return std::fmax(tuning.fit_tolerance, 0.5) * 1.5;
}

/// One cubic to the point farthest from the first, and one back.
CubicChain fit_two_halves(Ring ring) {
  auto squared_distance = [&](Point point) { return dot(point - ring[0], point - ring[0]); };
  // The search starts at the second point, so the ring needs two, and neither half is without a
  // step.
  auto farthest = std::ranges::max_element(ring.begin() + 1, ring.end(), total_less, squared_distance);
  // The index is taken before the `push_back` below, which may invalidate the iterator.
  auto opposite = static_cast<std::size_t>(farthest - ring.begin());
  ring.push_back(ring.front());
  CubicChain chain;
  // The halves share the opposite point. With 8 points and the opposite one at 4, they run from 0
  // to 4 and from 4 to 8, where 8 is the repeated first point.
  for (std::span<const Point> half :
       {std::span(ring).first(opposite + 1), std::span(ring).subspan(opposite)}) {
    fit_cubics(half, tangents_over(half, std::max<std::size_t>(half.size() / 4, 1)),
               std::numeric_limits<double>::infinity(), chain);
  }
  return chain;
}

/// For a ring so small that one segment fitted it, which makes no outline: ever plainer ways to get more.
CubicChain refit_small_ring(const Ring& ring, const TraceTuning& tuning) {
  double reach = acceptable_distance(tuning);
  for (double divisor : tightenings) {
    // These counts are thrown away, so retries don't add to what the first fit recognised.
    RestoreStats stats;
    std::optional<CubicChain> chain = restore_ring(ring, tightened(tuning, divisor), stats);
    if (chain && accept_fit(*chain, ring, reach)) return *chain;
  }
  if (CubicChain halves = fit_two_halves(ring); accept_fit(halves, ring, reach)) return halves;
  for (double share : {1.0, 0.5, 0.25, 0.125}) {
    CubicChain polygon = fit_polygon(ring, tuning.fit_tolerance * share);
    if (accept_fit(polygon, ring, reach)) return polygon;
  }
  // The last resort is returned unchecked; at tolerance 0 each point off its chord becomes a
  // corner.
  return fit_polygon(ring, 0);
}

// Sums the cross products of a fan around the first point, which keeps the numbers small far from
// the origin. A unit square sums to 2 or -2; a sum that isn't finite counts as no area.
bool is_loop_with_area(std::span<const Point> line) {
  if (line.front() != line.back()) return false;
  double doubled_area = 0;
  for (std::size_t i = 1; i < line.size(); ++i)
    doubled_area += cross(line[i - 1] - line[0], line[i] - line[0]);
  return std::isfinite(doubled_area) && std::abs(doubled_area) > least_area;
}

/// The same trouble for a line that ends where it starts.
CubicChain refit_small_loop(std::span<const Point> loop, const TraceTuning& tuning) {
  for (double divisor : tightenings) {
    RestoreStats stats;
    CubicChain chain = fit_polyline_pieces(loop, tightened(tuning, divisor), stats);
    if (accept_fit(chain, loop, acceptable_distance(tuning))) return chain;
  }
  // Keeps the points as they are, so the loop's area survives when no fit is accepted.
  return sides_through(loop);
}

}  // namespace

bool comes_before(Point a, Point b) {
  return total_less(a.x, b.x) || (!total_less(b.x, a.x) && total_less(a.y, b.y));
}

std::optional<CubicChain> fit_closed_ring(std::span<const Point> ring, const TraceTuning& tuning) {
  double doubled_area = 2 * signed_area(ring);
  bool backwards = doubled_area < 0;
  Ring canonical(ring.begin(), ring.end());
  if (backwards) std::ranges::reverse(canonical);
  // Rotating comes after reversing, so both walks of a ring start at its lowest point and go on in
  // the same direction.
  std::ranges::rotate(canonical, std::ranges::min_element(canonical, comes_before));

  RestoreStats stats;
  std::optional<CubicChain> chain = restore_ring(canonical, tuning, stats);
  if (!chain) return std::nullopt;
  // Only the plain fallback is measured here, since `restore_ring` has already compared its other
  // results with the points.
  if (stats.fallbacks > 0 && strays(*chain, canonical, true, tuning)) {
    chain = fit_polygon(canonical, tuning.fit_tolerance);
  }
  if (chain->size() < 2) chain = refit_small_ring(canonical, tuning);
  if (tuning.corner_mode) snap_axis_segments(*chain, true, false);
  // Runs after snapping, which moves segments too. A ring that had an area mustn't come out with
  // none, so it gets its own corners back.
  if (std::abs(doubled_area) > least_area && std::abs(chain_area(*chain, canonical[0])) < least_area) {
    chain = fit_polygon(canonical, 0);
  }
  if (backwards) reverse_chain(*chain);
  return chain;
}

CubicChain fit_open_polyline(std::span<const Point> line, const TraceTuning& tuning, bool joined) {
  if (line.empty()) return {};
  bool backwards = runs_backwards(line);
  Polyline canonical(line.begin(), line.end());
  if (backwards) std::ranges::reverse(canonical);

  RestoreStats stats;
  CubicChain chain = fit_polyline_pieces(canonical, tuning, stats);
  if (strays(chain, canonical, false, tuning)) chain = fit_open_polygon(canonical, tuning.fit_tolerance);
  if (tuning.corner_mode) snap_axis_segments(chain, false, joined);
  // A single segment is a fine result for an open line, but a loop in a closed outline would
  // vanish with it.
  if (joined && chain.size() < 2 && is_loop_with_area(canonical)) chain = refit_small_loop(canonical, tuning);
  if (backwards) reverse_chain(chain);
  return chain;
}

// The cheap tests come first. Nearness is asked both ways, so the chain can neither bulge out nor
// skip part of the ring. The second sampling is finer because its samples are the targets, and the
// gaps between them add to the measured distance.
bool accept_fit(const CubicChain& chain, std::span<const Point> ring, double reach) {
  return chain.size() >= 2 && std::abs(chain_area(chain, ring.front())) > least_refit_area &&
         all_points_near(sample_cubics(chain, sample_step), ring, reach) &&
         all_points_near(ring, sample_cubics(chain, fine_sample_step), reach);
}

}  // namespace purnel
