#pragma once

#include <cstddef>
#include <span>

#include "geom/curves/least_squares.h"
#include "tracer/curves/chains.h"

// A smooth chain of cubics through a run of points, by least squares (Schneider's algorithm). For the
// dense points of a traced edge; `geom/curves/fit_run.h` says why outlines of few points split by other
// rules.

namespace purnel {

/// Towards the points `reach` steps in from each end, or the other end if that is nearer; (1, 0) where that
/// is no way at all. Needs a point.
EndTangents tangents_over(std::span<const Point> run, std::size_t reach);

/// Appends cubics from the run's first point to its last that miss no point by more than `tolerance`.
void fit_cubics(std::span<const Point> run, EndTangents tangents, double tolerance, CubicChain& chain,
                std::size_t depth = 0);

}  // namespace purnel
