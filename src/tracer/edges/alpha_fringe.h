#pragma once

// Anti-aliasing against an empty sheet can leave a fringe around an area: pixels that are not fully opaque
// and whose colour is a darkened form of the area's. The fringe must become neither a colour of the palette
// nor an outline of its own.

#include "tracer/pixels/pixels.h"
#include "tracer/pixels/quantised_picture.h"

namespace purnel {

/// The opaque pixels without the fringe, which is up to three pixels deep.
PixelMask solid_mask(const RgbaImage& picture, Seen seen);

/// Gives each pixel of the fringe's outermost row the label of the area that it fringes, and tells which
/// pixels these are. Compacts the palette when a label has changed.
PixelMask relabel_alpha_fringe(QuantisedPicture& quantised, const RgbaImage& picture, Seen seen);

}  // namespace purnel
