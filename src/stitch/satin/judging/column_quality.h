#pragma once

#include <array>
#include <cstddef>
#include <span>

#include "stitch/satin/column/column.h"
#include "stitch/satin/column/shape_probe.h"

// Whether a column suits the shape that it is to fill.

namespace purnel {

/// Where a rung is tested for lying in a shape. Its ends tell nothing: they are on the outline.
std::array<Point, 3> quarter_points(const Rung& rung);

/// Rungs that leave the shape by more than 0.05 mm; the end rungs never count.
std::size_t count_rungs_outside(const ShapeProbe& shape, const Column& column);

/// The same of all these columns.
std::size_t count_rungs_outside(const ShapeProbe& shape, std::span<const Column> columns);

/// Rungs of 1 mm and more that meet the outline at over 30° from square.
std::size_t count_rungs_along_edges(const ShapeProbe& shape, const Column& column);

/// Whether the column twists: neighbouring rungs cross away from their ends.
bool rungs_cross(const Column& column);

/// Whether the column is of a piece: nowhere over 8 mm, nowhere much wider than elsewhere (three times the
/// median, or `limit` when that is more), hardly outside, and without rungs that bridge a gap, of which
/// `exceptions` are forgiven. Gaps are told by the distance of a rung's middle from `edges`.
bool column_fits_shape(const Column& column, const ShapeProbe& shape, const SegmentIndex& edges,
                       std::size_t exceptions, double limit);

/// Whether the shape can be sewn as this column.
bool column_acceptable(const ShapeProbe& shape, const Column& column);

/// Whether the candidate may take the place of a column of the same shape.
bool column_at_least_as_good(const ShapeProbe& shape, const Column& candidate, const Column& reference);

}  // namespace purnel
