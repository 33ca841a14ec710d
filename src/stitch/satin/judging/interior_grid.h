#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "stitch/satin/column/column.h"

namespace purnel {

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
