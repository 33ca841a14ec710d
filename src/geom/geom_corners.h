#pragma once

#include <span>

#include "geom/geom_path.h"

namespace purnel {

/// The path with arcs in place of its corners, and its sides cut back to meet them.
///
/// `radii` has an entry for each node, counted on through all subpaths; a missing or negative one leaves its
/// corner sharp. Smooth nodes, ends, and nodes where the path runs straight on or back are no corners. A
/// radius is lowered until its arc fits: it may always use half of each side, and more where the neighbour
/// leaves room.
GeomPath round_geom_corners(const GeomPath& path, std::span<const double> radii);

}  // namespace purnel
