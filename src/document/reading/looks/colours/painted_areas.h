#pragma once

#include <vector>

#include "geom/polygons/shapes.h"
#include "svg/tree.h"

namespace purnel {

/// An area of a drawing and what it is painted with. The drawing has to outlive it.
struct PaintedArea {
  FilledShape shape;  // in 0.1 mm from the page's corner
  const SvgNode& node;
  const SvgPaint& paint;
  double opacity = 1;  // with that of all groups around it
};

/// All that a drawing shows, lines and letters too, from the bottom up. Nothing of it is cut.
std::vector<PaintedArea> painted_areas(const SvgTree& drawing);

}  // namespace purnel
