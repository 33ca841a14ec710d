#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Neighbouring cells of a row that get a cross, between the corners `left` and `right`.
struct CellRun {
  int row = 0;
  int left = 0;
  int right = 0;
};

/// The square cells whose middle lies in the shape, row by row. They count from (0, 0), so all objects of a
/// design share one canvas, and a drawing on squares of their size gets a cell for each square.
///
/// None when the shape's box has more than `most_cross_cells`.
std::optional<std::vector<CellRun>> cells_with_crosses(std::span<const Ring> rings, FillRule rule,
                                                       double cell);

/// A cross in each of these cells. Crosses that touch are one closed line, which goes along no way but their
/// own diagonals and sides; the same half of each is on top.
std::optional<std::vector<Polyline>> cross_stitch(std::span<const Ring> rings, FillRule rule, double cell);

}  // namespace purnel
