/*
 * Fits runs of points between sharp turns, trying the simplest shape first: a chord, then an arc,
 * then free cubics. An open line is resampled evenly and lightly smoothed to find its turns, but
 * the pieces are cut from the unsmoothed points, since each is smoothed on its own when it is
 * fitted. Pieces share their end points and append to one chain, so their order is the order of
 * the line.
 */
#include "tracer/curves/pieces.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "tracer/curves/fit_cubics.h"
#include "tracer/curves/lines_and_arcs.h"
#include "tracer/curves/sampling.h"
#include "tracer/curves/smoothing.h"
#include "tracer/curves/turns.h"

namespace purnel {
namespace {

// In pixels.
constexpr double least_line_length = 1.5;
constexpr double least_arc_chord = 1;
constexpr double light_sigma = 0.18;
/// Nearly any fewer points lie on some circle.
constexpr std::size_t least_arc_points = 13;
// A flatter or shorter arc is fitted as well by a free curve.
constexpr double most_arc_radius = 400;
constexpr double least_arc_sweep = 0.35;
/// An end tangent looks this many points into the run.
constexpr std::size_t tangent_reach = 4;

// A run whose ends coincide adds nothing, so callers can't count on a segment.
void append_chord(std::span<const Point> run, CubicChain& chain) {
  if (distance(run.front(), run.back()) > 1e-9) chain.push_back(FitCubic::straight(run.front(), run.back()));
}

/// Smoothing over more than an eighth of a run would flatten it.
double limited_sigma(double sigma, std::size_t points) {
  // A run of 16 points gets a sigma of at most 2.
  return std::fmin(sigma, 0.125 * static_cast<double>(points));
}

// Measures to the chord between the ends, not to the best line, because the chord is what gets
// drawn. The length test comes first and also keeps the division from being by zero.
bool is_line(std::span<const Point> run, double most_deviation) {
  Point chord = run.back() - run.front();
  double chord_length = length(chord);
  return chord_length > least_line_length && std::ranges::all_of(run, [&](Point point) {
           return std::abs(cross(chord, point - run.front())) / chord_length < most_deviation;
         });
}

std::optional<CubicChain> as_arc(std::span<const Point> run, double most_deviation) {
  // Ends close together are refused, so a run that nearly closes isn't taken for an arc.
  if (run.size() < least_arc_points || !(distance(run.front(), run.back()) > least_arc_chord))
    return std::nullopt;
  std::optional<FittedCircle> circle = fit_circle(run);
  bool fits = circle && circle->radius > least_arc_radius && circle->radius < most_arc_radius &&
              circle->deviation < most_deviation;
  if (!fits) return std::nullopt;
  auto [start, end] = arc_sweep(run, circle->centre);
  if (!(std::abs(end - start) > least_arc_sweep)) return std::nullopt;
  CubicChain arc = arc_to_cubics(circle->centre, circle->radius, start, end);
  // The circle may miss the run's ends by up to the deviation, so the ends are set exactly;
  // otherwise the arc wouldn't meet its neighbours.
  arc.front().start = run.front();
  arc.back().end = run.back();
  return arc;
}

}  // namespace

double light_smoothing(double spacing) {
  // At least one point: a spacing of 0.1 gives 1.8, while 0.5 would give 0.36 and is raised to 1.
  return std::fmax(light_sigma / spacing, 1);
}

void fit_piece(std::span<const Point> run, double sigma, const TraceTuning& tuning, RestoreStats& stats,
               CubicChain& chain) {
  if (run.size() <= 1) return;
  if (run.size() <= 3) return append_chord(run, chain);
  // The cap is applied after the raise, so in a short run the cap wins.
  if (!tuning.exact_smoothing) sigma = limited_sigma(std::fmax(sigma, least_line_sigma), run.size());
  Polyline smooth = smooth_polyline(run, sigma);

  if (tuning.primitives && is_line(smooth, tuning.line_deviation)) {
    ++stats.lines;
    return append_chord(smooth, chain);
  }
  if (tuning.primitives && tuning.arcs) {
    if (std::optional<CubicChain> arc = as_arc(smooth, tuning.arc_deviation)) {
      ++stats.arcs_fitted;
      chain.insert(chain.end(), arc->begin(), arc->end());
      return;
    }
  }
  // If this is skipped, nothing is appended for the run.
  if (tuning.fit_tolerance > 0 && is_finite(smooth)) {
    fit_cubics(smooth, tangents_over(smooth, tangent_reach), tuning.fit_tolerance, chain);
  }
}

CubicChain fit_polyline_pieces(std::span<const Point> line, const TraceTuning& tuning, RestoreStats& stats) {
  CubicChain chain;
  if (std::optional<Resampled> even = resample_at_equal_steps(line, tuning.resample_step)) {
    std::span<const Point> points = even->points;
    Polyline calm = smooth_polyline(points, limited_sigma(light_smoothing(even->spacing), points.size()));
    // Turns are measured over two steps at least, however coarse the spacing.
    std::size_t window = std::max<std::size_t>(even->steps_in(tuning.break_span), 2);
    std::vector<std::size_t> breaks = find_breaks(calm, false, window, tuning.break_angle);
    for (std::size_t i = 1; i < breaks.size(); ++i) {
      // Both ends are included: breaks at 0, 10 and 25 give runs of 11 and 16 points that share
      // point 10.
      std::span<const Point> piece = points.subspan(breaks[i - 1], breaks[i] - breaks[i - 1] + 1);
      std::size_t before = chain.size();
      fit_piece(piece, tuning.smoothing / even->spacing, tuning, stats, chain);
      // A piece that yielded nothing still gets its chord, or the chain would have a gap there.
      if (chain.size() == before) append_chord(piece, chain);
    }
  }
  // One bad coordinate drops the whole chain, and the chord of the original line takes its place.
  if (!is_finite(chain)) chain.clear();
  if (chain.empty()) append_chord(line, chain);
  return chain;
}

}  // namespace purnel
