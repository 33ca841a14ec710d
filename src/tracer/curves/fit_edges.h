#pragma once

#include <optional>
#include <span>

#include "geom/point.h"
#include "tracer/curves/chains.h"
#include "tracer/tuning.h"

// Curves for the edge between two regions. Both regions fit it, each walking it the other way and from
// another start, and must get the same curve or a gap opens: so the points are first put in one canonical
// order, and the result is turned back into the caller's direction. Curves that stray give way to straight
// sides.

namespace purnel {

/// The canonical order of points: by x, then by y.
bool comes_before(Point a, Point b);

/// None only when `restore_ring` refuses the ring.
std::optional<CubicChain> fit_closed_ring(std::span<const Point> ring, const TraceTuning& tuning);

/// `joined` says that the line is part of a closed outline: its ends stay, and a loop keeps an area.
CubicChain fit_open_polyline(std::span<const Point> line, const TraceTuning& tuning, bool joined);

/// Whether a closed chain has two segments or more and some area, and it and the ring lie within `reach` of
/// each other.
bool accept_fit(const CubicChain& chain, std::span<const Point> ring, double reach);

}  // namespace purnel
