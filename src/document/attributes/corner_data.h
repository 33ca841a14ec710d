#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "geom/curves/bezier_corners.h"

namespace purnel {

inline constexpr std::string_view corners_attribute = "data-qm-corners";

/// What a `path` with rounded corners keeps so that they can be rounded again.
///
/// In a file it stands as radii, frame and path: "2 2 0;;M0 0 L10 0 L10 10 Z". It counts only as long as the
/// element's `d` is, byte for byte, its `rounded_corner_path`: else somebody has changed the outline since.
struct CornerData {
  BezierPath path;  // before rounding, in the element's own units
  CornerRadii radii;
  Transform frame;  // from those units to the ones of the radii, in which the corners are circular; no shift
};

/// None for a text that is damaged in any way.
std::optional<CornerData> parse_corner_data(std::string_view text);

std::string corner_data_text(const CornerData& corners);

/// In the element's own units. None when the frame flattens everything.
std::optional<BezierPath> rounded_corner_path(const CornerData& corners);

}  // namespace purnel
