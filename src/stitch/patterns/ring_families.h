#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

/// The rings of `inset_levels` in an order that a thread can follow: families in which each ring lies beside
/// the one before. One goes from the outer edge of an area inwards, one from the inside out to each of its
/// holes, and where an area falls apart on the way in, one into each part.
std::vector<Shape> ring_families(std::vector<Shape> levels);

}  // namespace purnel
