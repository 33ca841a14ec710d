/*
 * Decides what becomes of a hole that a layer has filled. `vectorize_region_rings` collects the
 * layers whose labels occur inside the ring: with one layer the hole is traced here, with several
 * it is handed back as a region for the next level. For the direct way `contours_in_hole` splits
 * the ring where it touches itself and turns each loop into an outer contour.
 */
#include "tracer/stacked/child_holes.h"

#include <algorithm>
#include <bit>
#include <unordered_map>
#include <utility>

#include "tracer/outlines/trace_layer.h"
#include "tracer/stacked/region_contours.h"

namespace purnel {
namespace {

/// With the layers whose colours lie in it, and the box of its pixels.
LayerRegion region_in(const LayerContext& context, const PixelRing& hole) {
  // The box starts inside out, so the first span sets all its sides. Its bottom is overwritten,
  // not maximised, so the spans have to come in rising rows.
  LayerRegion region = {{}, hole, {context.width, context.height, 0, 0}};
  std::vector<std::uint8_t> seen(context.ranks.size());
  for (PixelSpan span : spans_inside(ring_vertical_edges(hole.points))) {
    for (Label label : span.of(context.labels, context.width)) {
      if (label < seen.size()) seen[label] = true;
    }
    const auto x = static_cast<std::size_t>(span.start), y = static_cast<std::size_t>(span.y);
    PixelBox& box = region.box;
    box = {std::min(box.x0, x), std::min(box.y0, y), std::max(box.x1, x + span.width()), y + 1};
  }
  for (std::size_t layer = 0; layer < seen.size(); ++layer) {
    if (seen[layer]) region.layers.push_back({context.ranks[layer], layer});
  }
  // Stable, so layers of equal rank stay in index order.
  std::ranges::stable_sort(region.layers, {}, &LayerEntry::rank);
  return region;
}

/// Walks the ring backwards, and cuts off a loop whenever it comes to a corner again.
std::vector<std::vector<PixelCorner>> simple_rings(const std::vector<PixelCorner>& ring) {
  auto key_of = [](PixelCorner corner) { return std::bit_cast<std::uint64_t>(corner); };
  std::vector<std::vector<PixelCorner>> loops;
  std::vector<PixelCorner> path;
  std::unordered_map<std::uint64_t, std::size_t> place_in_path;
  // One step more than there are corners: the walk begins and ends at corner 0, which closes the
  // last loop.
  for (std::size_t left = ring.size() + 1; left-- > 0;) {
    const PixelCorner corner = ring[left % ring.size()];
    const auto [entry, is_new] = place_in_path.try_emplace(key_of(corner), path.size());
    if (is_new) {
      path.push_back(corner);
      continue;
    }
    const std::size_t place = entry->second;
    loops.emplace_back(path.begin() + static_cast<std::ptrdiff_t>(place), path.end());
    // The shared corner stays as the start of further loops; those behind it are forgotten. With A
    // B C D on the path, meeting B again cuts off B C D and leaves A B.
    for (; path.size() > place + 1; path.pop_back()) place_in_path.erase(key_of(path.back()));
  }
  return loops;
}

PixelContour start_ring_at_lowest(const std::vector<PixelCorner>& ring) {
  PixelContour contour;
  std::ranges::rotate_copy(ring, lowest_corner(ring), std::back_inserter(contour.outer.points));
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const PixelCorner from = ring[i], to = ring[(i + 1) % ring.size()];
    // The shoelace sum, in 64 bits. The pixel (0,0), (1,0), (1,1), (0,1) gives 2, so one pixel.
    contour.outer.doubled_area += std::int64_t{from.x} * to.y - std::int64_t{from.y} * to.x;
  }
  contour.pixel_count = static_cast<std::uint64_t>(std::max<std::int64_t>(contour.outer.doubled_area / 2, 0));
  return contour;
}

}  // namespace

std::optional<HoleResult> vectorize_region_rings(const LayerContext& context, const PixelRing& hole) {
  if (context.anchors > context.anchor_limit) return std::nullopt;
  LayerRegion region = region_in(context, hole);
  if (region.layers.empty()) return std::vector<TracedShape>{};
  if (region.layers.size() > 1) return region;
  return parallel_map_shapes(context, region.layers[0].layer, contours_in_hole(hole));
}

std::vector<PixelContour> contours_in_hole(const PixelRing& hole) {
  std::vector<PixelContour> contours;
  for (const std::vector<PixelCorner>& ring : simple_rings(hole.points)) {
    // Fewer than four corners can't enclose a pixel.
    if (ring.size() >= 4) contours.push_back(start_ring_at_lowest(ring));
  }
  // `start_ring_at_lowest` has put the topmost, then leftmost corner first, so comparing first
  // points gives reading order.
  std::ranges::stable_sort(contours, {}, [](const PixelContour& contour) {
    return std::pair(contour.outer.points[0].y, contour.outer.points[0].x);
  });
  return contours;
}

}  // namespace purnel
