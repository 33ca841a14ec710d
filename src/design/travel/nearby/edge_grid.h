#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "design/travel/nearby/segment_cells.h"
#include "geom/point.h"

namespace purnel {

/// Finds the edges of some lines that lie near a point without a look at all others. Unlike `SegmentIndex` it
/// goes straight to the cells of a place, however the lines wind, but gives edges in no order and some twice.
class EdgeGrid {
 public:
  /// Edge i of a line runs from point i to the next one; with `closed`, the last one runs back to point 0.
  EdgeGrid(std::span<const Polyline> lines, bool closed);

  struct Edge {
    std::uint32_t line;
    std::uint32_t edge;
  };

  /// Calls `visit(edge)` for every edge within `reach` of a point, and for some that are farther away; for
  /// some more than once. Ends as soon as `visit` gives true, and tells so.
  template <class Visit>
  bool any_near(Point point, double reach, const Visit& visit) const {
    bool found = false;
    cells_.around(point, reach, [&](std::size_t cell) {
      for (std::uint32_t i = starts_[cell]; !found && i < starts_[cell + 1]; ++i) found = visit(edges_[i]);
    });
    return found;
  }

 private:
  SegmentCells cells_;
  std::vector<std::uint32_t> starts_;  // of each cell's edges, and the end of the last
  std::vector<Edge> edges_;
};

}  // namespace purnel
