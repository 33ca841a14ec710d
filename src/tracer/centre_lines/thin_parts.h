#pragma once

// Which pixels of a colour layer are lines rather than areas? The door of this room.
//
// A part no wider than `line_width` is thinned to a skeleton (`line_graph.h`, `simplify_graph.h`), which is
// moved onto the stroke's true middle and fitted with curves (`trace_centre_lines.h`).

#include <cstddef>
#include <vector>

#include "tracer/layers/layer_context.h"
#include "tracer/output.h"

namespace purnel {

struct LayerCentreLines {
  /// Strokes that aren't coloured yet, by their regions' first pixels.
  std::vector<TracedShape> shapes;
  /// The pixels that they stand for; empty when there are none.
  PixelMask taken;
};

/// The regions that are thin all over, and the thin pieces that stick well out of the others. Pixels that
/// touch at a corner hang together here. Nothing fails: what is too much work is left to the outlines.
LayerCentreLines trace_thin_parts(const LayerContext& context, std::size_t layer);

}  // namespace purnel
