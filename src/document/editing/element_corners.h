#pragma once

#include <optional>

#include "base/encodings/xml.h"
#include "document/attributes/corner_data.h"

namespace purnel {

// Rounded corners between the design's frame, in which they are circular, and their element, which may be
// stretched. In the design's frame a `CornerData` has its path and its radii in 0.1 mm, and no frame.

/// As the element is to keep them, with just the digits that its attribute will have: only so does its `d`
/// come out the same next time. None when that loses a node, or the corners' roundness.
std::optional<CornerData> corners_for_element(const CornerData& corners, const Transform& to_design);

/// Those that the element keeps, when they fit its outline and are circular in the design.
std::optional<CornerData> corners_in_design(const XmlNode& element, const Transform& to_design);

/// They stay circular: the radii grow by the mean of the transform's two factors.
CornerData transformed_corners(CornerData corners, const Transform& transform);

}  // namespace purnel
