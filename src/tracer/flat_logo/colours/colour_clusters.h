#pragma once

// Around which few colours do many samples gather? By k-means with fixed seeds: the same samples always give
// the same clusters.

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

struct ColourCluster {
  Rgb colour;
  std::uint64_t count = 0;
};

/// At most `wanted` clusters of these cells' colours, the largest first. None is near-white, none holds only
/// one sample in a thousand, and no two lie within 20 of each other.
std::vector<ColourCluster> cluster_colours(const LogoPicture& picture, std::span<const CellIndex> cells,
                                           std::size_t wanted);

/// The first of the nearest; there is at least one colour.
inline std::size_t nearest_of(std::span<const RealRgb> colours, RealRgb sample) {
  std::size_t nearest = 0;
  double least = squared_distance(sample, colours[0]);
  for (std::size_t i = 1; i < colours.size(); ++i) {
    if (const double distance = squared_distance(sample, colours[i]); distance < least) {
      least = distance;
      nearest = i;
    }
  }
  return nearest;
}

}  // namespace purnel
