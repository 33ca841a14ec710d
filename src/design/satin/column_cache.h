#pragma once

#include <optional>
#include <span>
#include <vector>

#include "design/satin/satin_part.h"
#include "design/satin/shape_columns.h"

// The satin parts of shapes, worked out once in a run for each distinct shape: its copies are sewn alike,
// wherever they lie.

namespace purnel {

/// For each list the parts of its shapes, shape after shape; different shapes are cut on all cores. Each
/// shape is an outline with its holes, and gives either columns or one fill.
///
/// All are paid for before one may fail, so the bill is the same with any number of threads. It wouldn't be
/// if the jobs of a parallel call each asked for their own list.
std::vector<std::vector<SatinPart>> parallel_columns(std::span<const std::vector<Shape>> lists,
                                                     ColumnMethod method);

/// The `turning_column` of each of some regions that are too wide for satin; none unless all have one.
std::optional<std::vector<Column>> turning_columns(std::span<const Shape> regions);

}  // namespace purnel
