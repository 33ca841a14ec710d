#pragma once

// How much of each cell of a logo does each of its colours cover?

#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"
#include "tracer/flat_logo/unmixing/first_reading.h"

namespace purnel {

/// What a logo's cells are made of: its colours, then white if asked for, and always last the empty sheet.
std::vector<LogoColour> unmix_palette(std::span<const Rgb> colours, bool with_white);

/// Whether more than 150,000 different colours would have to be solved. Larger cells make them fewer.
bool is_too_varied(const LogoPicture& picture, std::span<const LogoColour> palette);

/// A cell whose surroundings spoke for other colours than its own colour did.
struct ReassignedPixel {
  CellIndex cell = 0;
  /// Of each palette colour, before.
  std::vector<float> weights;
};

struct UnmixResult {
  /// A plane for each palette colour; a cell's weights add up to 1.
  std::vector<CellPlane> weights;
  /// In the order of their cells.
  std::vector<ReassignedPixel> reassigned;
};

UnmixResult unmix_colours(const FirstReading& reading);

}  // namespace purnel
