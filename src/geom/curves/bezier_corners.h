#pragma once

#include <vector>

#include "geom/curves/bezier_path.h"

namespace purnel {

/// A list for each subpath, with a radius for each of its nodes.
using CornerRadii = std::vector<std::vector<double>>;

/// Whether it has two handles, and they lie in line on either side of it.
bool is_smooth_node(const BezierNode& node);

/// The path with arcs in place of its corners, and its sides cut back to meet them. A missing or negative
/// radius leaves its corner sharp, and smooth nodes are no corners. `corner_rounding.h` tells the rest.
///
/// Designs keep the result beside the path that it came from, and compare the two as text. So the digits
/// must never change: that is why curves are measured along 128 chords here, although we know better ways.
BezierPath round_bezier_corners(const BezierPath& path, const CornerRadii& radii);

}  // namespace purnel
