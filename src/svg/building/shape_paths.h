#pragma once

#include <vector>

#include "base/encodings/xml.h"
#include "geom/curves/bezier_path.h"
#include "svg/building/viewport.h"
#include "svg/style/style.h"

namespace purnel {

/// The outline of a `path`, `rect`, `circle`, `ellipse`, `line`, `polyline`, `polygon` or `image` in the
/// element's own units, from the starting point and in the direction that SVG lays down. Empty when it draws
/// nothing.
std::vector<PathCommand> shape_commands(const XmlNode& node, const Style& style, const LengthFrame& frame);

}  // namespace purnel
