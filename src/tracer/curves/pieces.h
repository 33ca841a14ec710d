#pragma once

#include <cstdint>
#include <span>

#include "geom/point.h"
#include "tracer/curves/chains.h"
#include "tracer/tuning.h"

// The stretch of an outline between two sharp turns: a straight line or an arc if it is one, else a free
// curve.

namespace purnel {

/// What was recognised. Fitting adds to the caller's counts.
struct RestoreStats {
  std::uint64_t corners_restored = 0;
  std::uint64_t lines = 0;
  std::uint64_t arcs_fitted = 0;
  std::uint64_t circles = 0;
  std::uint64_t fallbacks = 0;  // rings that got a plain, unchecked fit
};

/// In pixels. A smaller circle fits any speck.
inline constexpr double least_arc_radius = 2.5;

/// The sigma, in points, that calms a line just enough for its turns to be measured.
double light_smoothing(double spacing);

/// Appends cubics from the run's first point to its last, or none if it goes nowhere. `sigma` counts points.
void fit_piece(std::span<const Point> run, double sigma, const TraceTuning& tuning, RestoreStats& stats,
               CubicChain& chain);

/// An open line, cut at its sharp turns and fitted piece by piece. Needs a point; empty only when its ends
/// coincide.
CubicChain fit_polyline_pieces(std::span<const Point> line, const TraceTuning& tuning, RestoreStats& stats);

}  // namespace purnel
