#pragma once

#include <span>
#include <vector>

#include "geom/curves/bezier_path.h"
#include "params/params.h"

namespace purnel {

/// A way that was drawn for the thread, from where it is to where it has to go. The points between are in
/// mm, their handles relative to them.
BezierSubpath bezier_from_relative(Point from, std::span<const LinePoint> via, Point to);

/// Each stretch between two nodes as a line; one without length is left out.
std::vector<Polyline> segment_polylines(std::span<const BezierNode> nodes);

/// The same way entered and left where it lies nearest to both ends, instead of at its own ends. Only for
/// one that has more than two stretches.
std::vector<Polyline> cut_to_nearest(const std::vector<Polyline>& drawn, Point from, Point to);

}  // namespace purnel
