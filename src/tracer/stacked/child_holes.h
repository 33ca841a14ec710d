#pragma once

#include <optional>
#include <variant>
#include <vector>

#include "tracer/output.h"
#include "tracer/stacked/layer_region.h"

// The third pass: what lies in a filled hole?

namespace purnel {

/// A hole of one colour is traced at once; one of several is a region of the next level.
using HoleResult = std::variant<std::vector<TracedShape>, LayerRegion>;

/// None when the anchor budget runs out.
std::optional<HoleResult> vectorize_region_rings(const LayerContext& context, const PixelRing& hole);

/// The outer rings of a hole's pixels, in reading order. There are several when the hole's ring touches
/// itself, where its pixels hang together by a corner only.
std::vector<PixelContour> contours_in_hole(const PixelRing& hole);

}  // namespace purnel
