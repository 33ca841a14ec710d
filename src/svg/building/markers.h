#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "geom/curves/bezier_path.h"
#include "svg/building/viewport.h"
#include "svg/style/style.h"

// Where along a path do its markers stand, such as arrowheads, and how are they turned?

namespace purnel {

struct MarkerPlace {
  std::uint32_t marker = XmlNode::none;  // the element that the style names for it
  Point point;                           // in the path's own units
  Point direction;                       // of the path there, halfway round a corner; a unit vector
  bool is_start = false;
};

/// In the order in which they are drawn.
std::vector<MarkerPlace> marker_places(std::span<const PathCommand> commands, const Style& style);

/// From the units of a marker's content to those of the path. None for a marker without a size.
std::optional<Viewport> marker_viewport(const XmlNode& marker, const MarkerPlace& place, double stroke_width,
                                        const LengthFrame& frame);

}  // namespace purnel
