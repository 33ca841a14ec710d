/*
 * Marks the pixels that belong to one colour layer in a byte mask and has the mask's regions
 * traced into contours. The mask covers only the bounding box of the member labels, so its cells
 * are counted from the box's corner, while labels and taken bytes are counted from the picture's.
 * The box and the boundary choose the spans to visit, the exclusions cut pieces out of them, and
 * the taken bytes clear single cells.
 */
#include "tracer/outlines/layer_contours.h"

#include <algorithm>

#include "base/huge_pages.h"
#include "tracer/outlines/ring_spans.h"

namespace purnel {
namespace {

/// For each label of the palette, whether its pixels belong to the layer's mask.
std::vector<std::uint8_t> member_labels(const LayerContext& context, LayerEntry entry) {
  std::vector<std::uint8_t> members(context.quantised.palette.size());
  for (std::size_t label = 0; label < members.size(); ++label) {
    bool skipped = label < context.skipped.size() && context.skipped[label];
    // A label without a rank is no member of a stacked layer. With ranks 0, 1 and 2 and an entry
    // of rank 1, the labels of ranks 1 and 2 are set unless skipped.
    bool lies_above = label < context.ranks.size() && context.ranks[label] >= entry.rank;
    members[label] = context.options.stacked ? lies_above && !skipped : label == entry.layer;
  }
  return members;
}

std::optional<PixelBox> box_of_mask(const LayerContext& context, std::span<const std::uint8_t> members,
                                    const std::optional<PixelBox>& limit) {
  // Starts inside out, so that the first member's box replaces it, and without any member it
  // counts as empty at the end.
  PixelBox box = {context.width, context.height, 0, 0};
  for (std::size_t label = 0; label < members.size(); ++label) {
    const std::optional<PixelBox>& own = context.boxes.at(label);
    if (!members[label] || !own) continue;
    box = {std::min(box.x0, own->x0), std::min(box.y0, own->y0), std::max(box.x1, own->x1),
           std::max(box.y1, own->y1)};
  }
  if (limit) {
    box = {std::max(box.x0, limit->x0), std::max(box.y0, limit->y0), std::min(box.x1, limit->x1),
           std::min(box.y1, limit->y1)};
  }
  return box.x0 < box.x1 && box.y0 < box.y1 ? std::optional(box) : std::nullopt;
}

/// The box's rows, or what lies of them inside the boundary.
std::vector<PixelSpan> spans_within(const PixelBox& box, const PixelRing* boundary) {
  auto left = static_cast<std::int32_t>(box.x0), right = static_cast<std::int32_t>(box.x1);
  auto top = static_cast<std::int32_t>(box.y0), bottom = static_cast<std::int32_t>(box.y1);
  std::vector<PixelSpan> spans;
  if (!boundary) {
    for (std::int32_t y = top; y < bottom; ++y) spans.push_back({y, left, right});
    return spans;
  }
  for (PixelSpan span : spans_inside(ring_vertical_edges(boundary->points))) {
    span = {span.y, std::max(span.start, left), std::min(span.end, right)};
    if (span.y >= top && span.y < bottom && span.start < span.end) spans.push_back(span);
  }
  return spans;
}

/// `spans` are in reading order, and so is what is left of them.
std::vector<PixelSpan> spans_minus(std::span<const PixelSpan> spans,
                                   std::span<const PixelRing* const> rings) {
  std::vector<PixelSpan> cuts;
  for (const PixelRing* ring : rings) {
    for (PixelSpan cut : spans_inside(ring_vertical_edges(ring->points))) cuts.push_back(cut);
  }
  // Cuts of several rings may overlap and arrive ring by ring, but the single forward pass below
  // needs them in reading order.
  std::ranges::sort(cuts);

  std::vector<PixelSpan> left;
  auto first_cut = cuts.begin();
  for (PixelSpan span : spans) {
    auto is_behind = [&](PixelSpan cut) {
      return cut.y < span.y || (cut.y == span.y && cut.end <= span.start);
    };
    // A cut that lies behind this span lies behind all later ones too, so the search never goes
    // back. One that reaches past the span is kept for the next in its row.
    first_cut = std::find_if_not(first_cut, cuts.end(), is_behind);
    for (auto cut = first_cut; cut != cuts.end() && cut->y == span.y && cut->start < span.end; ++cut) {
      if (span.start < cut->start) left.push_back({span.y, span.start, cut->start});
      // A span from 2 to 10 with cuts 3 to 5 and 4 to 7 leaves 2 to 3 and 7 to 10. The maximum
      // keeps a shorter cut from giving pixels back.
      span.start = std::max(span.start, cut->end);
    }
    if (span.start < span.end) left.push_back(span);
  }
  return left;
}

/// Sets the cells of one span, the first of which is `cells[0]`.
void layer_mask_row(const LayerContext& context, std::span<const std::uint8_t> members,
                    std::span<const std::uint8_t> taken, PixelSpan span, std::uint8_t* cells) {
  std::size_t first = span.first_pixel(context.width), width = span.width();
  const Label* labels = &context.labels.at(first);
  for (std::size_t i = 0; i < width; ++i) cells[i] = labels[i] < members.size() ? members[labels[i]] : 0;
  for (std::size_t i = 0; i < width && first + i < taken.size(); ++i) {
    if (taken[first + i]) cells[i] = 0;
  }
}

bool contour_has_own_pixel(const LayerContext& context, std::size_t layer, const PixelContour& contour) {
  return std::ranges::any_of(spans_inside(contour_vertical_edges(contour)), [&](PixelSpan span) {
    auto labels = span.of(context.quantised.labels, context.width);
    return std::ranges::find(labels, layer) != labels.end();
  });
}

// The area stays as it is, since a shift doesn't change it.
void move_ring(PixelRing& ring, PixelCorner by) {
  for (PixelCorner& corner : ring.points) corner = corner + by;
}

}  // namespace

std::vector<PixelContour> contours_of_layer(const LayerContext& context, LayerEntry entry,
                                            const LayerLimits& limits) {
  std::vector<std::uint8_t> members = member_labels(context, entry);
  std::optional<PixelBox> box = box_of_mask(context, members, limits.box);
  if (!box) return {};
  std::size_t width = box->x1 - box->x0;
  PixelCorner origin = {static_cast<std::int32_t>(box->x0), static_cast<std::int32_t>(box->y0)};

  PixelMask mask = zeroed_pixels<std::uint8_t>(box->area());
  // Cells that no span reaches stay zero and so belong to no region. In a box from (10, 20) that
  // is 5 wide, a span in row 22 from x = 12 starts at cell 2 * 5 + 2 = 12.
  for (PixelSpan span : spans_minus(spans_within(*box, limits.boundary), limits.exclusions)) {
    std::size_t cell =
        static_cast<std::size_t>(span.y - origin.y) * width + static_cast<std::size_t>(span.start - origin.x);
    layer_mask_row(context, members, limits.taken, span, &mask.at(cell));
  }

  std::vector<PixelContour> contours = mask_contours(mask, width, box->y1 - box->y0);
  for (PixelContour& contour : contours) {
    move_ring(contour.outer, origin);
    for (PixelRing& hole : contour.holes) move_ring(hole, origin);
  }
  // A region of a stacked mask may consist of higher layers alone. The test looks up the picture's
  // labels, so it must come after the move.
  if (context.options.stacked) {
    std::erase_if(contours, [&](const PixelContour& each) {
      return !contour_has_own_pixel(context, entry.layer, each);
    });
  }
  return contours;
}

}  // namespace purnel
