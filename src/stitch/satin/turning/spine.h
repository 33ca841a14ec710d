#pragma once

#include <optional>

#include "geom/point.h"

namespace purnel {

/// A first, rough line along the middle of a shape: through the middles of the edges between its triangles.
struct Spine {
  Polyline points;
  double width = 0;  // the median of those edges
  bool closed = false;
};

/// Of one ring the longest way through it, from tip to tip; of two rings the way round the hole. None for
/// more rings, and for a shape of hardly any triangles.
std::optional<Spine> find_spine(const Shape& rings);

}  // namespace purnel
