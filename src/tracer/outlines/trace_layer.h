#pragma once

// One colour layer of a label map into shapes: the door of this room.
//
// The layer's pixels become staircase contours (`layer_contours.h`), each side of a pixel is moved onto the
// picture's real edge (`subpixel_edges.h`), and curves are fitted to that (`fit_outline.h`).

#include <atomic>
#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "tracer/layers/layer_context.h"
#include "tracer/options.h"
#include "tracer/outlines/mask_contours.h"
#include "tracer/output.h"

namespace purnel {

/// What the jobs of one trace share, one job a layer, on any threads.
struct LayerJobs {
  const LayerContext& context;
  const TraceProgress& progress;
  std::size_t total = 0;
  std::atomic<std::size_t> done = 0;
  /// Set once `progress` has answered false.
  std::atomic<bool> stopped = false;
};

/// The layer's regions in the order of their first pixels, then its centre lines; reports progress. None when
/// the trace was stopped before, or has more anchors than it may.
std::optional<std::vector<TracedShape>> trace_layer(LayerJobs& jobs, LayerEntry entry);

/// The shapes of some contours in a layer's colour, charged to the anchor budget; none when that runs out.
std::optional<std::vector<TracedShape>> parallel_map_shapes(const LayerContext& context, std::size_t layer,
                                                            std::span<const PixelContour> contours);

/// How many layers may be traced side by side when the largest has a box of so many pixels, at least 1.
std::size_t most_layers_at_once(std::size_t box_area, std::size_t bytes_in_use = 0);

}  // namespace purnel
