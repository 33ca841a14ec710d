#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/curves/bezier_path.h"
#include "geom/curves/cubic.h"

// The steps of rounding corners, for both kinds of path: ask `bezier_corners.h` or `geom_corners.h`.

namespace purnel {

/// How a kind of path measures its sides.
struct CornerRules {
  double (*length_of)(const FitCubic& curve);
  double (*parameter_at)(const FitCubic& curve, double length);
  bool (*stays_straight)(const FitCubic& side);  // when it is cut back
  double quarter_handle;                         // of an arc of radius 1 between sides at a right angle
};

struct RoundedSubpath {
  BezierSubpath subpath;
  std::vector<std::size_t> origins;  // for each node, the one that it came from
};

/// The subpath with arcs in place of its corners, and its sides cut back to meet them. A closed one whose
/// first corner is rounded starts where that arc ends.
///
/// `radii` has an entry for each node. One that isn't above 0 leaves its node as it is; so do ends, and nodes
/// where the path runs straight on or back. A radius is lowered until its arc fits: it may always use half of
/// each side, and more where the neighbour leaves room.
RoundedSubpath round_corners(const BezierSubpath& subpath, std::span<const double> radii,
                             const CornerRules& rules);

}  // namespace purnel
