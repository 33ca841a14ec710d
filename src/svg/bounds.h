#pragma once

#include <optional>
#include <vector>

#include "geom/curves/bezier_path.h"
#include "geom/point.h"
#include "geom/transform.h"

namespace purnel {

/// The box around what the commands draw, without any stroke; none when they draw nothing.
std::optional<Box> path_bounds(const std::vector<PathCommand>& commands);

/// From shares of a box, in which gradients and clip paths may be measured, to the box's own units.
inline Transform box_frame(const Box& box) {
  return {box.max.x - box.min.x, 0, 0, box.max.y - box.min.y, box.min.x, box.min.y};
}

}  // namespace purnel
