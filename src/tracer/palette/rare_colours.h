#pragma once

// A palette follows the weight of the picture, and a thin red line in a blue logo has too little of it. Which
// colours must be added so that such accents survive?

#include <cstddef>
#include <span>
#include <vector>

#include "tracer/palette/census.h"

namespace purnel {

/// A colour that is only the soft border of a rare one: its pixels go to the nearer parent. The parents are
/// indices into the palette with the rare colours appended to it, and may be the same.
struct BlendRecord {
  RealRgb colour;
  std::size_t main_parent = 0;
  std::size_t second_parent = 0;
};

struct RareColours {
  std::vector<RealRgb> colours;  ///< At most six.
  std::vector<BlendRecord> blends;
};

RareColours find_rare_colours(const RgbaImage& picture, const ColourCensus& census,
                              std::span<const RealRgb> palette);

}  // namespace purnel
