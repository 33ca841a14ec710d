#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "tracer/layers/layer_context.h"
#include "tracer/outlines/mask_contours.h"

// Which pixels make up a colour layer, and where do their boundaries run?

namespace purnel {

/// What narrows a layer down. By default nothing does.
struct LayerLimits {
  /// Empty, or a byte for each pixel of the picture: set where a centre line has taken the pixel.
  std::span<const std::uint8_t> taken = {};
  /// Only pixels in this box count…
  std::optional<PixelBox> box = {};
  /// …and only those inside this ring…
  const PixelRing* boundary = nullptr;
  /// …and none inside any of these.
  std::span<const PixelRing* const> exclusions = {};
};

/// In the picture's coordinates. With the option `stacked` the layer also covers the layers above it, but
/// each contour holds at least one pixel of its own colour.
std::vector<PixelContour> contours_of_layer(const LayerContext& context, LayerEntry entry,
                                            const LayerLimits& limits = {});

}  // namespace purnel
