#pragma once

#include <span>

#include "geom/curves/geom_path.h"

namespace purnel {

/// The path with arcs in place of its corners, and its sides cut back to meet them.
///
/// `radii` has an entry for each node, counted on through all subpaths; a missing or negative one leaves its
/// corner sharp. Smooth nodes are no corners. `corner_rounding.h` tells the rest.
GeomPath round_geom_corners(const GeomPath& path, std::span<const double> radii);

}  // namespace purnel
