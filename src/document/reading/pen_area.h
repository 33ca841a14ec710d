#pragma once

#include <vector>

#include "document/design_object.h"
#include "geom/polygons/shapes.h"

namespace purnel {

/// What a pen covers along lines, and beyond their ends. Corners are cut off.
FilledShape pen_area(const std::vector<LinePath>& lines, double width);

}  // namespace purnel
