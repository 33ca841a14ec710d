#pragma once

#include <cstddef>
#include <span>

#include "stitch/satin/column/column.h"

// Counts by which two ways to cut a shape into columns are compared. Fewer is better.

namespace purnel {

/// Ends that come to less than a quarter of their column's median width.
std::size_t count_narrow_ends(std::span<const Column> columns);

/// Whether an area is hardly more than a line beside this end of it, as where a long cut takes a slice off a
/// stroke's side. Stitches from one end to the other would run along the stroke.
bool is_slice(const Ring& outline, double end);

/// Columns that are such slices, and long enough to show it.
std::size_t count_slices(std::span<const Column> columns);

std::size_t count_slanted_column_rungs(std::span<const Ring> rings, std::span<const Column> columns);

/// Ends of rungs, every 0.4 mm, that are piled up on others.
std::size_t count_crowded_rung_ends(std::span<const Column> columns);

/// Needle points that are piled up on others.
std::size_t count_crowded_stitches(std::span<const Column> columns);

/// The column sewn as its width alone suggests.
Polyline sew_with_default_satin(const Column& column);

/// Of a column's rungs, every millimetre. Both 0 for something that isn't a column.
struct ColumnWidth {
  double mean = 0;
  double widest = 0;
};
ColumnWidth column_width(const Column& column);

}  // namespace purnel
