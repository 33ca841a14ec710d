#pragma once

#include <optional>
#include <span>
#include <vector>

#include "design/satin/satin_part.h"
#include "design/satin/shape_columns.h"

// The satin parts of shapes, worked out once in a run for each distinct shape: its copies are sewn alike,
// wherever they lie.

namespace purnel {

/// The parts of all shapes, shape after shape; different shapes are cut on all cores. Each shape is an
/// outline with its holes, and gives either columns or one fill.
std::vector<SatinPart> parallel_columns(std::span<const Shape> shapes, ColumnMethod method);

/// The `turning_column` of a region that is too wide for satin.
std::optional<Column> turning_column_cached(const Shape& rings);

}  // namespace purnel
