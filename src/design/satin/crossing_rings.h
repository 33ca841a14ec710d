#pragma once

#include <optional>
#include <vector>

#include "geom/point.h"

namespace purnel {

struct SortedRings {
  Shape plain;                  // cross nothing
  std::vector<Shape> crossing;  // each with all rings that cross, hold or lie in one another
};

/// Finds the rings that cross each other or themselves: they are no outline until they are normalized.
/// Rings that only touch don't cross.
SortedRings sort_out_crossing_rings(const Shape& rings);

/// Plain rings without those that have the shape on both sides: under the non-zero rule a ring that runs the
/// same way as the one around it is no hole.
Shape rings_that_bound(const Shape& plain, FillRule rule);

/// The edge of a shape, for whoever sews along it: its rings, united where they cross.
Shape edge_of_shape(const Shape& rings, FillRule rule);

/// Crossing rings as the strokes that they were drawn as, each with its holes. None unless the strokes
/// together cover what `united` does, the normalized rings.
std::optional<std::vector<Shape>> drawn_strokes(const Shape& crossing, const Shape& united);

}  // namespace purnel
