#pragma once

#include <cstddef>
#include <optional>

#include "stitch/satin/column/column.h"

namespace purnel {

/// Reads an outline as an open column: its two sides are the rails, which meet in both ends. There are no
/// sync pairs yet. None when the outline has no two ends that would do.
///
/// With `convex_first` a convex outline is split along its narrowest strip; every other one where two points
/// far apart halve the outline and the column between them comes out narrowest.
std::optional<Column> split_ring_into_rails(const Ring& ring, bool convex_first);

/// Whether all corners turn to one side. Not for a ring without an area.
bool is_convex(const Ring& ring);

/// The ring with no edge longer than `step`, its closing one included.
Ring subdivide_ring(const Ring& ring, double step);

/// The column from point i to point j, i < j: rail a runs forward through the points, rail b backwards
/// round the ring.
Column rails_between(const Ring& points, std::size_t i, std::size_t j);

}  // namespace purnel
