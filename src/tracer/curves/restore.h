#pragma once

#include <optional>
#include <span>

#include "geom/point.h"
#include "tracer/curves/chains.h"
#include "tracer/curves/pieces.h"
#include "tracer/tuning.h"

// What did the drawing look like that left this dense, slightly wavy ring of points?

namespace purnel {

/// A short closed chain in the ring's direction, with sharp corners, straight lines, arcs or a whole circle
/// where the ring shows them. One that strays from the ring by more than `check_distance` is made again
/// without these; if that strays too, the ring gets a plain fit, which counts in `stats.fallbacks`.
///
/// None for fewer than 3 points, for points that aren't finite, and when even the plain fit fails.
std::optional<CubicChain> restore_ring(std::span<const Point> ring, const TraceTuning& tuning,
                                       RestoreStats& stats);

}  // namespace purnel
