#pragma once

#include <cstddef>
#include <vector>

#include "base/budget.h"
#include "geom/polyline.h"
#include "geom/ring.h"

// What both frames of a guided fill need to get lines ready for being bent.

namespace purnel {

/// A guide of less than 2 mm gives no more than a direction.
inline constexpr double shortest_guide = 20;

/// A line with a point every 0.5 mm bends as its points do.
inline constexpr double bending_step = 5;

/// The same ring with no edge longer than `bending_step`.
inline Ring bendable_ring(const Ring& ring) {
  spend(ring_length(ring) / bending_step * steps_per_point);
  Ring fine;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Point edge = ring[(i + 1) % ring.size()] - ring[i];
    std::size_t parts = count_pieces(length(edge), bending_step);
    for (std::size_t part = 0; part < parts; ++part) {
      fine.push_back(ring[i] + static_cast<double>(part) / static_cast<double>(parts) * edge);
    }
  }
  return fine;
}

}  // namespace purnel
