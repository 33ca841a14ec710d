#include "tracer/outlines/trace_layer.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "base/parallel.h"
#include "tracer/outlines/fit_outline.h"
#include "tracer/outlines/layer_contours.h"

namespace purnel {
namespace {

/// Anchors are charged after each batch, so a trace that has too many ends soon.
constexpr std::size_t batch_size = 256;
/// Fewer contours aren't worth starting threads for.
constexpr std::size_t least_parallel_batch = 16;
/// In pixels.
constexpr double region_stroke_width = 1;

bool draws_regions_as_strokes(const TraceOptions& options) {
  return options.centre_lines && !options.fill_regions;
}

/// A region's outer boundary and those of its holes that are no specks. None when the former can't be fitted.
std::optional<TracedShape> vectorize_shape(const LayerContext& context, const PixelContour& contour) {
  bool stroked = draws_regions_as_strokes(context.options);
  std::optional<FittedOutline> outer = fit_outline(context, contour.outer, stroked);
  if (!outer) return std::nullopt;

  TracedShape shape;
  shape.weight = contour.pixel_count;
  if (stroked) {
    shape.kind = TracedShape::Kind::Stroke;
    shape.stroke_width = region_stroke_width;
  }
  std::size_t nodes = outer->subpath.node_count();
  shape.outline.subpaths.push_back(std::move(outer->subpath));
  for (const PixelRing& hole : contour.holes) {
    // The charge for this shape is bound to fail, and a photo's region may have a hundred thousand holes.
    if (context.anchors + nodes > context.anchor_limit) break;
    if (std::abs(hole.doubled_area) / 2 < context.options.speck_area) continue;
    if (std::optional<FittedOutline> fitted = fit_outline(context, hole, stroked)) {
      nodes += fitted->subpath.node_count();
      shape.outline.subpaths.push_back(std::move(fitted->subpath));
    }
  }
  return shape;
}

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

}  // namespace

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
  const LayerContext& context = jobs.context;
  std::optional<std::vector<TracedShape>> shapes;
  if (context.anchors <= context.anchor_limit) {
    shapes = parallel_map_shapes(context, entry.layer, contours_of_layer(context, entry));
  }
  if (!jobs.progress(++jobs.done, jobs.total)) jobs.stopped = true;
  return shapes;
}

}  // namespace purnel
