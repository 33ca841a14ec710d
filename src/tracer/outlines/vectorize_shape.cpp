#include "tracer/outlines/vectorize_shape.h"

#include <algorithm>
#include <utility>

#include "geom/box.h"
#include "tracer/curves/fit_edges.h"
#include "tracer/outlines/edge_offset.h"
#include "tracer/outlines/fit_outline.h"
#include "tracer/outlines/ring_spans.h"
#include "tracer/primitives/detect_primitive.h"
#include "tracer/primitives/primitive_path.h"

namespace purnel {
namespace {

/// In pixels.
constexpr double region_stroke_width = 1;

bool is_of_one_colour(const LayerContext& context, const PixelRing& hole) {
  const LabelMap& labels = context.quantised.labels;
  const std::vector<PixelSpan> spans = spans_inside(ring_vertical_edges(hole.points));
  if (spans.empty()) return false;
  const Label first = labels.at(spans[0].first_pixel(context.width));
  return std::ranges::all_of(spans, [&](PixelSpan span) {
    return std::ranges::all_of(span.of(labels, context.width), [&](Label label) { return label == first; });
  });
}

/// Clockwise from its least node, so that the regions on its two sides ask the same question.
GeomSubpath in_canonical_order(GeomSubpath ring) {
  if (ring.signed_area() < 0) ring.reverse();
  const std::vector<GeomNode> nodes = ring.all_nodes();
  ring.rotate_start(static_cast<std::size_t>(std::ranges::min_element(nodes, comes_before, &GeomNode::point) -
                                             nodes.begin()));
  return ring;
}

/// Where regions tile the picture, a ring that turns at the border or where three colours meet stays as it
/// is: its neighbours would not follow, and a gap would open.
std::optional<PrimitiveShape> detect_region_primitive(const LayerContext& context, const PixelRing& ring,
                                                      const GeomSubpath& fitted, bool on_grid) {
  auto lies_between_two = [&](PixelCorner corner) {
    return corner.x > 0 && corner.y > 0 && std::cmp_less(corner.x, context.width) &&
           std::cmp_less(corner.y, context.height) && !junction_point(context, corner);
  };
  if (!std::ranges::all_of(ring.points, lies_between_two)) return std::nullopt;
  const std::optional<PrimitiveShape> primitive = detect_primitive(in_canonical_order(fitted), on_grid);
  if (!primitive) return std::nullopt;

  const Box picture = {{0, 0}, {static_cast<double>(context.width), static_cast<double>(context.height)}};
  auto is_in_picture = [&](const GeomNode& node) {
    return holds(picture, node.point) && holds(picture, node.h_in) && holds(picture, node.h_out);
  };
  return std::ranges::all_of(primitive_to_path(*primitive).subpaths.at(0).all_nodes(), is_in_picture)
             ? primitive
             : std::nullopt;
}

/// `any_on_grid` tells of all of the region's rings so far.
void make_hole_exact(const LayerContext& context, const PixelRing& hole, FittedOutline& fitted,
                     bool any_on_grid) {
  if (!is_of_one_colour(context, hole)) return;
  const std::optional<PrimitiveShape> primitive =
      context.options.stacked ? detect_primitive(fitted.subpath, any_on_grid)
                              : detect_region_primitive(context, hole, fitted.subpath, fitted.on_grid);
  if (!primitive) return;
  GeomSubpath exact = primitive_to_path(*primitive).subpaths.at(0);
  if ((sampled_signed_area(exact) < 0) != (sampled_signed_area(fitted.subpath) < 0)) exact.reverse();
  fitted.subpath = std::move(exact);
}

void make_region_exact(const LayerContext& context, const PixelContour& contour, TracedShape& shape,
                       bool on_grid) {
  const GeomSubpath& outer = shape.outline.subpaths.at(0);
  if (context.options.stacked) {
    shape.primitive = detect_primitive(outer, on_grid);
  } else if (contour.holes.empty()) {  // even a speck keeps the neighbour's hole from being of one colour
    shape.primitive = detect_region_primitive(context, contour.outer, outer, on_grid);
  }
  if (shape.primitive) shape.outline = primitive_to_path(*shape.primitive);
}

}  // namespace

std::optional<TracedShape> vectorize_shape(const LayerContext& context, const PixelContour& contour) {
  const bool stroked = context.options.centre_lines && !context.options.fill_regions;
  const bool seeks_primitives = context.options.primitive_shapes && !stroked;
  std::optional<FittedOutline> outer = fit_outline(context, contour.outer, stroked);
  if (!outer) return std::nullopt;

  TracedShape shape;
  shape.weight = contour.pixel_count;
  if (stroked) {
    shape.kind = TracedShape::Kind::Stroke;
    shape.stroke_width = region_stroke_width;
  }
  std::vector<GeomSubpath>& rings = shape.outline.subpaths;
  std::size_t nodes = outer->subpath.node_count();
  bool any_on_grid = outer->on_grid;
  rings.push_back(std::move(outer->subpath));
  for (const PixelRing& hole : contour.holes) {
    // The charge for this shape is bound to fail, and a photo's region may have a hundred thousand holes.
    // (Until one is kept, an exact shape of fewer nodes may still take the region's place.)
    if (rings.size() > 1 && context.anchors + nodes > context.anchor_limit) break;
    if (is_speck(hole, context.options.speck_area)) continue;
    std::optional<FittedOutline> fitted = fit_outline(context, hole, stroked);
    if (!fitted) continue;
    any_on_grid |= fitted->on_grid;
    if (seeks_primitives) make_hole_exact(context, hole, *fitted, any_on_grid);
    nodes += fitted->subpath.node_count();
    rings.push_back(std::move(fitted->subpath));
  }
  if (seeks_primitives && rings.size() == 1) make_region_exact(context, contour, shape, any_on_grid);
  return shape;
}

}  // namespace purnel
