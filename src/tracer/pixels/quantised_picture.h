#pragma once

#include <cstdint>
#include <vector>

#include "params/colour.h"

namespace purnel {

/// Which colour of a palette a pixel has.
using Label = std::uint16_t;

/// The label of a transparent pixel.
inline constexpr Label no_label = 0xFFFF;

/// A label for each pixel, row by row from the top.
using LabelMap = std::vector<Label>;

/// A picture in a few colours. Every label but `no_label` is an index into the palette.
struct QuantisedPicture {
  LabelMap labels;
  std::vector<Rgb> palette;
};

/// Leaves each colour that some pixel has in the palette once, in the order it had, and no other.
void compact_palette(QuantisedPicture& picture);

}  // namespace purnel
