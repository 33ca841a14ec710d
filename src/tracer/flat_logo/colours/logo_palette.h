#pragma once

// In which colours is a logo painted? Solid areas tell; edges, noise and thin strokes are blends, and don't.

#include <cstddef>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// At most `wanted` colours, the most used first, never a near-white one. Empty when the picture has no
/// other.
std::vector<Rgb> find_logo_palette(const LogoPicture& picture, std::size_t wanted);

/// The cells in solid areas: they and their eight neighbours are opaque, and the variances of their red,
/// green and blue add up to less than `variance`. Of a picture too narrow for that, all opaque cells.
LargeList<CellIndex> flat_colour_samples(const LogoPicture& picture, double variance);

}  // namespace purnel
