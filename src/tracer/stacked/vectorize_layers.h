#pragma once

// Stacked layers as a tree of regions: the door of this room.
//
// Within a region each layer also lies under all layers above it, so no gap can open. Where a layer has a
// hole, the lower ones don't show through: they leave it out too, and it is filled and traced anew, on top,
// as a region of the next level. So every edge is drawn once, by the shape that lies inside it.

#include <cstddef>
#include <span>
#include <vector>

#include "tracer/layers/layer_context.h"
#include "tracer/output.h"

namespace purnel {

/// The shapes in drawing order: a region's own from its lowest layer up, then the regions in its holes. They
/// are the same with any number of threads. `largest_box` is the most pixels that a layer's box has. Throws
/// `Cancelled` or `TooManyAnchors`.
std::vector<TracedShape> vectorize_layers(const LayerContext& context, std::span<const LayerEntry> layers,
                                          std::size_t largest_box, const TraceProgress& progress);

}  // namespace purnel
