#pragma once

#include <optional>
#include <span>
#include <vector>

#include "document/design_object.h"
#include "geom/curves/bezier_path.h"
#include "geom/transform.h"

namespace purnel {

/// 0.1 mm in a pixel of 1/96 inch.
inline constexpr double units_per_pixel = 254.0 / 96.0;

/// From 0.1 mm on the page back to the units that `transform` leads to pixels; none when it flattens them.
inline std::optional<Transform> from_page(const Transform& transform) {
  return (Transform{units_per_pixel, 0, 0, units_per_pixel, 0, 0} * transform).inverse();
}

/// Drawing commands as lines in 0.1 mm, straying at most 0.3 from the curves. `transform` leads to pixels.
/// Lines of a single point are dropped; with `has_caps` not the closed ones, which then show as dots.
std::vector<LinePath> flatten_path(std::span<const PathCommand> commands, const Transform& transform,
                                   bool has_caps = false);

}  // namespace purnel
