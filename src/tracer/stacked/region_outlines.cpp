#include "tracer/stacked/region_outlines.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "tracer/outlines/trace_layer.h"

namespace purnel {
namespace {

/// Whether a pixel of the layer's own colour lies in the contour and in no filled hole of a higher layer.
bool shows_own_colour(const LayerContext& context, const HoleOwners& owners, std::size_t layer,
                      std::uint16_t tag, const PixelContour& contour) {
  for (PixelSpan span : spans_inside(contour_vertical_edges(contour))) {
    for (std::size_t pixel = span.first_pixel(context.width), end = pixel + span.width(); pixel < end;
         ++pixel) {
      if (context.quantised.labels[pixel] == layer && owners[pixel] <= tag) return true;
    }
  }
  return false;
}

/// Leaves the contour only the holes that nobody filled. Those that it filled itself are handed down; a
/// higher layer hands down its own.
void sort_holes(PixelContour& contour, std::uint16_t tag, const HoleOwners& owners, std::size_t picture_width,
                std::vector<PixelRing>& child_holes) {
  std::int64_t doubled_area = contour.outer.doubled_area;
  for (PixelRing& hole : std::exchange(contour.holes, {})) {
    const std::uint16_t owner = owner_of(hole, owners, picture_width);
    if (owner == tag) {
      child_holes.push_back(std::move(hole));
    } else if (owner < tag) {
      doubled_area += hole.doubled_area;
      contour.holes.push_back(std::move(hole));
    }
  }
  contour.pixel_count = static_cast<std::uint64_t>(doubled_area / 2);
}

}  // namespace

std::optional<RegionOutlines> region_outlines(const LayerContext& context, const HoleOwners& owners,
                                              const LayerRegion& region, std::span<CellContours> cells,
                                              std::size_t place) {
  if (context.anchors > context.anchor_limit) return std::nullopt;
  std::optional<std::vector<PixelContour>> contours = std::exchange(cells[place].contours, std::nullopt);
  if (!contours) contours = cell_contours(context, region, cells, place);

  const std::size_t layer = region.layers.at(place).layer;
  const bool lies_under_filled_holes = std::ranges::any_of(
      cells.subspan(place + 1), [](const CellContours& above) { return !above.filled_holes.empty(); });
  auto contour_is_visible = [&](const PixelContour& contour) {
    // One that lies in a filled hole is the next level's.
    if (owner_of(contour.outer, owners, context.width) != 0) return false;
    return !lies_under_filled_holes || shows_own_colour(context, owners, layer, layer_tag(place), contour);
  };
  std::erase_if(*contours, std::not_fn(contour_is_visible));

  RegionOutlines outlines;
  for (PixelContour& contour : *contours)
    sort_holes(contour, layer_tag(place), owners, context.width, outlines.child_holes);
  std::optional<std::vector<TracedShape>> shapes = parallel_map_shapes(context, layer, *contours);
  if (!shapes) return std::nullopt;
  outlines.shapes = std::move(*shapes);
  return outlines;
}

}  // namespace purnel
