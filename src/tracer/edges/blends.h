#pragma once

// Where two colours meet, the mixed pixels between them are often nearest to a third colour of the palette,
// which would then run as a thin line along the edge. These stages hand such pixels to the nearer of the two
// true colours, as the `core` pixels around them tell. Both compact the palette.

#include <cstddef>

#include "tracer/pixels/pixels.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

/// The cautious one, for any palette: it looks two pixels far.
void relabel_blends_by_rows(QuantisedPicture& quantised, const RgbaImage& picture, const PixelMask& core);

inline constexpr std::size_t most_colours_for_strips = 16;

/// The one for blurred edges too, and at most `most_colours_for_strips` colours: it looks eight pixels far.
void relabel_blends_by_strips(QuantisedPicture& quantised, const RgbaImage& picture, const PixelMask& core,
                              Seen seen);

}  // namespace purnel
