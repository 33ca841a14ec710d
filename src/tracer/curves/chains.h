#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/curves/cubic.h"
#include "geom/curves/geom_path.h"

// What fitting makes, and how it becomes a path. Lengths in this room are picture pixels.

namespace purnel {

/// Each segment starts where the one before it ends; the last one of a closed chain ends at the first's
/// start.
using CubicChain = std::vector<FitCubic>;

/// Whether both controls lie within 1e-6 of the chord.
bool is_straight(const FitCubic& cubic);

bool is_finite(std::span<const Point> points);
bool is_finite(const CubicChain& chain);

void reverse_chain(CubicChain& chain);

/// The signed area of a closed chain. An `origin` near the chain keeps the sum's terms small.
double chain_area(const CubicChain& chain, Point origin);

/// Smooth where both handles have a length and are in line.
NodeKind kind_by_handles(const GeomNode& node);

/// Straight segments get their handles on their points, and nodes their `kind_by_handles`.
/// None for an empty chain, and for a closed one of one segment.
std::optional<GeomSubpath> segments_to_subpath(const CubicChain& chain, bool closed);

/// So many points on each segment at even steps of its parameter, its start among them but not its end.
Ring sample_subpath(const GeomSubpath& subpath, int samples);

/// Twice the signed area of a polygon of six points on each segment.
double sampled_signed_area(const GeomSubpath& subpath);

}  // namespace purnel
