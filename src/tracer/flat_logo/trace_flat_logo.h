#pragma once

// The tracer's mode for pictures that are drawn in a few flat colours.
//
// Every other colour in such a picture is a blend along an edge, and the blend says where in the pixel the
// edge runs. So the true colours are found (`colours/`), every pixel is split into its shares of them
// (`unmixing/`), and outlines are drawn where one colour's share overtakes another's (`regions/`).

#include <cstddef>

#include "image/rgba_image.h"
#include "tracer/options.h"
#include "tracer/output.h"

namespace purnel {

/// Filled regions, the largest first. Where white is traced as a colour they have no holes but transparent
/// ones: what lies inside a region is another region on top of it.
///
/// Throws `TraceError`: `NotFlatLogo` for a picture whose solid areas have many colours, `BadColour`,
/// `TooManyAnchors`.
TraceOutput trace_flat_logo(const RgbaImage& picture, const TraceOptions& options, std::size_t max_anchors);

}  // namespace purnel
