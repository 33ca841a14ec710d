#pragma once

#include <array>
#include <cstddef>
#include <limits>

#include "geom/rasters/raster.h"

// How do the set cells of a raster become lines one cell wide? None of them may lie on its border. Which
// cells go is the caller's choice, as a rule on their `neighbour_mask`.

namespace purnel {

/// Counts round and round: the ninth neighbour is the first.
constexpr bool has_neighbour(unsigned mask, int k) {
  return (mask >> k % 8 & 1) != 0;
}

/// Into how many pieces the neighbours would fall without the cell; 0 when all four sides are set. Two
/// neighbours at its sides touch each other across the corner between them.
constexpr int neighbour_groups(unsigned mask) {
  int groups = 0;
  for (int side = 0; side < 8; side += 2)
    groups += !has_neighbour(mask, side) && (has_neighbour(mask, side + 1) || has_neighbour(mask, side + 2));
  return groups;
}

/// For each of the two passes and each mask, whether the cell goes. One with all eight neighbours never may.
using PeelingRules = std::array<std::array<bool, 256>, 2>;

constexpr PeelingRules peeling_rules_of(bool (*may_go)(unsigned mask, bool first_pass)) {
  PeelingRules rules{};
  for (unsigned mask = 0; mask < 256; ++mask) {
    rules[0][mask] = may_go(mask, true);
    rules[1][mask] = may_go(mask, false);
  }
  return rules;
}

inline constexpr std::size_t until_nothing_goes = std::numeric_limits<std::size_t>::max();

/// Runs the two passes in turn, each judging all cells before it removes any.
void peel(Raster& grid, const PeelingRules& rules, std::size_t most_rounds = until_nothing_goes);

/// Peeling leaves the corners of stairs, which would all look like forks. Removes, one by one in reading
/// order, the cells of so many neighbours or more that hang together without them.
void remove_simple_points(Raster& grid, int least_neighbours, std::size_t most_rounds = until_nothing_goes);

}  // namespace purnel
