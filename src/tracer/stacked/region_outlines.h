#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "tracer/output.h"
#include "tracer/stacked/region_contours.h"

// The second pass: what is to be seen of one layer of a region?

namespace purnel {

struct RegionOutlines {
  std::vector<TracedShape> shapes;
  /// The shapes cover these; what is in them is traced anew, on top.
  std::vector<PixelRing> child_holes;
};

/// For the layer at one place, whose contours it takes out of `cells`. Those of the other places may be
/// worked on at the same time. None when the anchor budget runs out.
std::optional<RegionOutlines> region_outlines(const LayerContext& context, const HoleOwners& owners,
                                              const LayerRegion& region, std::span<CellContours> cells,
                                              std::size_t place);

}  // namespace purnel
