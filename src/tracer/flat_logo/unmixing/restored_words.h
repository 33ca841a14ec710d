#pragma once

// In which colours were the small words of a picture drawn?
//
// A thin grey letter looks like a thinner black one. Where the file keeps colour less sharp than light,
// letters are greyer than they were, too, and the rest of their colour lies around them: they look like one
// ink more, or like two that share their pixels. But a word as a whole has the colour that was drawn, and its
// light tells where.

#include <cstdint>
#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

inline constexpr std::uint8_t no_ground = 0xff;

/// Lists the picture's small words, gives their cells the blends of ground and ink that were drawn, and marks
/// them in the result. Inks that the palette misses are added to `new_inks`.
///
/// A grouping has a value for the cells of thin lines and those around them: the palette colour that they lie
/// on. For all others it has `no_ground`. Each serves for the words that those before it have missed.
PixelMask restore_words(LogoPicture& picture, std::vector<PixelMask> groupings,
                        std::span<const LogoColour> palette, std::vector<Rgb>& new_inks);

}  // namespace purnel
