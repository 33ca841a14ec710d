#pragma once

#include <span>
#include <vector>

#include "stitch/fill/row_fill.h"

// Rows that flow along a line. The shape is carried into a frame in which that line is straight, filled there
// like any other, and the stitches are carried back: every rule of the row fill holds along the bends.

namespace purnel {

enum class GuidedRows : unsigned char { Along, Across };

/// The runs of a fill whose rows follow `guide`, or cross it. Where no frame can be found for the shape they
/// are straight, by the line between the guide's ends; `settings.angle` counts only when these coincide.
std::vector<Polyline> guided_fill_rows(std::span<const Ring> rings, FillRule rule,
                                       const FillSettings& settings, std::span<const Point> guide,
                                       GuidedRows way);

}  // namespace purnel
