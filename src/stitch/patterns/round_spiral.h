#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// An Archimedean spiral, whatever the shape that it is to cover.
struct RoundSpiral {
  Point centre;
  double radius = 0;   // at which it ends
  double spacing = 0;  // from turn to turn
  double stitch_length = 0;
};

/// The stretches of the spiral that lie in the shape, from the centre outwards.
std::vector<Polyline> round_spiral_fill(std::span<const Ring> rings, FillRule rule,
                                        const RoundSpiral& spiral);

}  // namespace purnel
