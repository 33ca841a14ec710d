#pragma once

#include <span>
#include <vector>

#include "document/design_object.h"
#include "geom/curves/bezier_path.h"
#include "geom/transform.h"

namespace purnel {

/// 0.1 mm in a pixel of 1/96 inch.
inline constexpr double units_per_pixel = 254.0 / 96.0;

/// Drawing commands as lines in 0.1 mm, straying at most 0.3 from the curves. `transform` leads to pixels.
/// Lines of a single point are dropped; with `has_caps` not the closed ones, which then show as dots.
std::vector<LinePath> flatten_path(std::span<const PathCommand> commands, const Transform& transform,
                                   bool has_caps = false);

}  // namespace purnel
