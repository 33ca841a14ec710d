#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "tracer/centre_lines/box_mask.h"

// How far is each cell from the nearest of some others, centre to centre? (The satin skeleton has no such
// map: it knows its shape's true outline, and measures to that.)

namespace purnel {

/// Squared distances, cell by cell. They are exact up to the reach that was asked for; of a larger value,
/// which may be infinity, it is only known that the cell lies out of reach.
using DistanceMap = std::vector<float>;

/// To the nearest cell that is 0.
DistanceMap distance_transform_2d(std::span<const std::uint8_t> cells, std::size_t columns, double reach);

/// To the nearest cell that is no member.
inline DistanceMap inside_distance_map(const BoxMask& mask, double reach) {
  return distance_transform_2d(mask.cells, mask.columns, reach);
}

/// The same for a single member of a mask with an empty border, however far it is.
float inside_distance_at(const BoxMask& mask, std::size_t cell);

}  // namespace purnel
