#pragma once

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "geom/point.h"
#include "params/colour.h"

namespace purnel {

/// Lengths in 0.1 mm.
struct TartanSettings {
  std::vector<std::pair<Rgb, double>> sett;  // stripes and their widths; mirrored, they make one repeat
  double spacing = 0;                        // of the rows
  double stitch_length = 0;
  double angle = 0;  // radians; turns the whole cloth about (0, 0), where a repeat starts
  double min_stitch = 0;
};

struct ColourRows {
  Rgb colour;
  std::vector<Polyline> rows;
};

/// A plaid: the stripes run through the shape as level bands and then as upright ones, each filled with rows
/// along it. Every colour comes once, in the order of the sett.
///
/// None when it would take more than `most_tartan_bands`.
std::optional<std::vector<ColourRows>> tartan_fill(std::span<const Ring> rings, FillRule rule,
                                                   const TartanSettings& settings);

}  // namespace purnel
