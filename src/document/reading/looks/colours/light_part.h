#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// How much shows through each pixel of a picture in a mask, from 0 to 1, row by row.
struct LightMap {
  std::size_t width = 0;
  std::size_t height = 0;
  std::vector<double> light;
};

/// What a picture lets through, in shares of its width and height; holes run the other way round. None where
/// it fades rather than cuts.
std::optional<Shape> light_part(const LightMap& map);

}  // namespace purnel
