/*
 * Finds the contours of a region's layers and settles which holes get filled. `layer_cell_regions`
 * goes from the top layer down, because `cell_contours` leaves out of a layer the holes that the
 * cells above it have filled. `fill_hole` records each filled hole in the shared owners, where a
 * higher tag means a higher layer. Contours beyond the level's memory limit are dropped, but the
 * filled holes are kept, so `cell_contours` can work them out again later.
 */
#include "tracer/stacked/region_contours.h"

#include <algorithm>
#include <utility>

#include "tracer/outlines/layer_contours.h"

namespace purnel {
namespace {

/// For the contours of one level.
constexpr std::size_t most_contour_bytes = std::size_t{1} << 28;

/// Roughly.
std::size_t bytes_of(std::span<const PixelContour> contours) {
  std::size_t bytes = 0;
  for (const PixelContour& contour : contours) {
    bytes += 96 + sizeof(PixelCorner) * contour.outer.points.size();
    for (const PixelRing& hole : contour.holes) bytes += 32 + sizeof(PixelCorner) * hole.points.size();
  }
  return bytes;
}

/// Claims the hole's pixels, unless it is a speck, lies in a filled hole already, or shows the background.
bool fill_hole(FirstPass& pass, const PixelRing& hole, std::uint16_t tag) {
  const std::size_t width = pass.context.width;
  // The hole's first pixel stands for the whole hole here. An owner of the same tag or a higher
  // one means that it lies in a hole filled before.
  if (is_speck(hole, pass.context.options.speck_area) || owner_of(hole, pass.owners, width) >= tag)
    return false;
  const std::vector<PixelSpan> spans = spans_inside(ring_vertical_edges(hole.points));
  auto shows_background = [&](PixelSpan span) {
    return pass.background.touch(span.first_pixel(width), span.first_pixel(width) + span.width());
  };
  // Tested for all spans before any pixel is claimed, so a refused hole leaves no trace in the
  // owners.
  if (std::ranges::any_of(spans, shows_background)) return false;
  for (PixelSpan span : spans) {
    // A lower layer's hole may surround one filled from above. Where tag 3 stands already, tag 2
    // claims just the pixels around it.
    for (std::uint16_t& owner : span.of(pass.owners, width)) owner = std::max(owner, tag);
  }
  return true;
}

}  // namespace

BackgroundRuns::BackgroundRuns(const LayerContext& context) {
  // Stretched so that `no_label` has an entry too, since the lookup below has no range check.
  std::vector<std::uint8_t> is_background = context.skipped;
  is_background.resize(no_label + 1);
  is_background[no_label] = true;
  auto shows = [&](Label label) { return is_background[label]; };
  const auto begin = context.labels.begin(), end = context.labels.end();
  // The labels are read as one flat array, so a run may go on into the next row. The runs come out
  // in rising order and apart from each other, which the binary search in `touch` needs.
  for (auto first = begin; (first = std::find_if(first, end, shows)) != end;) {
    const auto after = std::find_if_not(first, end, shows);
    runs_.push_back({static_cast<std::uint32_t>(first - begin), static_cast<std::uint32_t>(after - begin)});
    first = after;
  }
}

bool BackgroundRuns::touch(std::size_t first, std::size_t end) const {
  // Finds the first run that ends after `first`. With runs 3 to 5 and 9 to 12, ends excluded,
  // asking for 5 up to 9 finds the second, which starts too late: no touch.
  const auto run = std::ranges::partition_point(runs_, [&](Run each) { return each.end <= first; });
  return run != runs_.end() && run->first < end;
}

std::vector<CellContours> layer_cell_regions(FirstPass& pass, const LayerRegion& region) {
  std::vector<CellContours> cells(region.layers.size());
  // After a stop the remaining cells stay empty, so the caller has to check for a stop before it
  // uses them.
  for (std::size_t place = cells.size(); place-- > 0 && !pass.progress.stopped();) {
    std::vector<PixelContour> contours = cell_contours(pass.context, region, cells, place);
    for (const PixelContour& contour : contours) {
      for (const PixelRing& hole : contour.holes) {
        if (region.may_split && fill_hole(pass, hole, layer_tag(place)))
          cells[place].filled_holes.push_back(hole);
      }
    }
    pass.progress.advance(pass.progress_step);
    // Dropped contours count too and the sum never falls, so once the limit is passed, every later
    // layer of the level is dropped as well.
    if ((pass.contour_bytes += bytes_of(contours)) <= most_contour_bytes)
      cells[place].contours = std::move(contours);
  }
  return cells;
}

// Reads just the cells above `place`, so it works while the lower ones are still empty.
std::vector<PixelContour> cell_contours(const LayerContext& context, const LayerRegion& region,
                                        std::span<const CellContours> cells, std::size_t place) {
  std::vector<const PixelRing*> exclusions;
  for (const CellContours& above : cells.subspan(place + 1)) {
    for (const PixelRing& hole : above.filled_holes) exclusions.push_back(&hole);
  }
  return contours_of_layer(context, region.layers.at(place),
                           {.box = region.box,
                            .boundary = region.boundary ? &*region.boundary : nullptr,
                            .exclusions = exclusions});
}

std::uint16_t owner_of(const PixelRing& ring, const HoleOwners& owners, std::size_t picture_width) {
  // The topmost, then leftmost corner has an inside pixel to its lower right.
  const PixelCorner corner = *lowest_corner(ring.points);
  return owners.at(PixelSpan{corner.y, corner.x}.first_pixel(picture_width));
}

std::vector<PixelCorner>::const_iterator lowest_corner(const std::vector<PixelCorner>& ring) {
  return std::ranges::min_element(ring, {}, [](PixelCorner corner) { return std::pair(corner.y, corner.x); });
}

}  // namespace purnel
