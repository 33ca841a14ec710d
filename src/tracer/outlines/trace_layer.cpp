#include "tracer/outlines/trace_layer.h"

#include <algorithm>
#include <utility>

#include "base/parallel.h"
#include "tracer/centre_lines/thin_parts.h"
#include "tracer/outlines/layer_contours.h"
#include "tracer/outlines/vectorize_shape.h"

namespace purnel {
namespace {

/// No more layers are traced side by side than fit into this many bytes…
constexpr std::size_t memory_for_layers = std::size_t{1} << 29;
/// …at so many for each pixel of the largest one's box.
constexpr std::size_t bytes_per_layer_pixel = 10;
/// Anchors are charged after each batch, so a trace that has too many ends soon.
constexpr std::size_t batch_size = 256;
/// Fewer contours aren't worth starting threads for.
constexpr std::size_t least_parallel_batch = 16;

/// Paints the shape and appends it, if the trace can afford its nodes. Nothing is ever refunded, so whether a
/// trace fails doesn't depend on the order in which threads come here.
bool charge_anchor_budget(const LayerContext& context, std::size_t layer, TracedShape shape,
                          std::vector<TracedShape>& shapes) {
  if ((context.anchors += shape.outline.node_count()) > context.anchor_limit) return false;
  shape.colour = context.quantised.palette.at(layer);
  if (shape.kind == TracedShape::Kind::Region && layer < context.gradients.size()) {
    shape.gradient = context.gradients[layer];
  }
  shapes.push_back(std::move(shape));
  return true;
}

std::optional<std::vector<TracedShape>> regions_and_lines(const LayerContext& context, LayerEntry entry) {
  if (context.anchors > context.anchor_limit) return std::nullopt;
  LayerCentreLines lines;
  if (context.options.centre_lines) lines = trace_thin_parts(context, entry.layer);
  std::optional<std::vector<TracedShape>> shapes =
      parallel_map_shapes(context, entry.layer, contours_of_layer(context, entry, {.taken = lines.taken}));
  for (TracedShape& line : lines.shapes) {
    if (!shapes || !charge_anchor_budget(context, entry.layer, std::move(line), *shapes)) return std::nullopt;
  }
  return shapes;
}

}  // namespace

std::size_t most_layers_at_once(std::size_t box_area, std::size_t bytes_in_use) {
  const std::size_t memory = memory_for_layers - std::min(bytes_in_use, memory_for_layers);
  return std::max<std::size_t>(1, memory / (bytes_per_layer_pixel * box_area));
}

std::optional<std::vector<TracedShape>> parallel_map_shapes(const LayerContext& context, std::size_t layer,
                                                            std::span<const PixelContour> contours) {
  std::vector<TracedShape> shapes;
  for (std::size_t first = 0; first < contours.size(); first += batch_size) {
    std::size_t count = std::min(batch_size, contours.size() - first);
    auto vectorize = [&](std::size_t i) { return vectorize_shape(context, contours[first + i]); };
    for (auto& shape : parallel_map(count, vectorize, count < least_parallel_batch ? 1 : count)) {
      if (shape && !charge_anchor_budget(context, layer, std::move(*shape), shapes)) return std::nullopt;
    }
  }
  return shapes;
}

std::optional<std::vector<TracedShape>> trace_layer(LayerJobs& jobs, LayerEntry entry) {
  if (jobs.stopped) return std::nullopt;
  std::optional<std::vector<TracedShape>> shapes = regions_and_lines(jobs.context, entry);
  if (!jobs.progress(++jobs.done, jobs.total)) jobs.stopped = true;
  return shapes;
}

}  // namespace purnel
