#pragma once

#include <optional>
#include <vector>

#include "geom/curves/bezier_path.h"
#include "geom/point.h"

namespace purnel {

/// The box around what the commands draw, without any stroke; none when they draw nothing.
std::optional<Box> path_bounds(const std::vector<PathCommand>& commands);

}  // namespace purnel
