#pragma once

// What thin lines and lossy compression have done to a logo's colours, undone as far as its few colours tell.

#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// Finds the small words and their colours; the result has those that the palette misses.
///
/// In a lossy picture it also gives the cells of areas their palette colour again, and those between two
/// areas a blend of just these two. Unmixing would else read the ringing beside an edge as slivers of a third
/// colour, and find no flat area near enough to know better. Other cells that are far from all this keep
/// their colour: they are details too fine for an area, or have a colour that the palette misses.
std::vector<Rgb> restore_colours(LogoPicture& picture, std::span<const LogoColour> palette);

}  // namespace purnel
