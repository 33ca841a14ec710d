#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "stitch/satin/column.h"

// Counts by which two ways to cut a shape into columns are compared. Fewer is better.

namespace purnel {

/// Ends that come to less than a quarter of their column's median width.
std::size_t count_narrow_ends(std::span<const Column> columns);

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

/// The cells deep inside a shape, of which columns should leave none bare. Even-odd, at most about
/// 4,000,000 cells, none smaller than 0.1 mm.
class InteriorGrid {
 public:
  explicit InteriorGrid(std::span<const Ring> rings);

  std::size_t inner_cells() const { return inner_.size(); }

  /// The cells that no rung passes within 0.2 mm.
  std::size_t count_uncovered_cells(std::span<const Column> columns) const;

  /// The same with the rungs that are sewn, which follow the longer rail.
  std::size_t count_uncovered_cells_sewn(std::span<const Column> columns) const;

  /// The same with the stitches themselves.
  std::size_t count_uncovered_cells_stitched(std::span<const Column> columns) const;

 private:
  using Marks = std::vector<std::uint8_t>;

  void mark_line(Point from, Point to, Marks& marks) const;
  void mark_near(Point point, Marks& marks) const;
  std::size_t count_unmarked(const Marks& marks) const;

  Point origin_;
  double cell_ = 1;
  std::size_t columns_ = 0;
  std::size_t rows_ = 0;
  std::vector<std::uint32_t> inner_;
};

}  // namespace purnel
