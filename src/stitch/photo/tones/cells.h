#pragma once

#include <algorithm>
#include <cstddef>

namespace purnel {

/// Who is whose neighbour in a grid whose cells are numbered row by row?
struct CellGrid {
  std::size_t cols = 0;
  std::size_t rows = 0;

  /// Left, right, above and below, as far as the grid goes.
  template <class Visit>
  void for_each_beside(std::size_t cell, const Visit& visit) const {
    if (cell % cols > 0) visit(cell - 1);
    if (cell % cols + 1 < cols) visit(cell + 1);
    if (cell >= cols) visit(cell - cols);
    if (cell / cols + 1 < rows) visit(cell + cols);
  }

  /// The 3 × 3 cells around one, itself among them, as far as the grid goes.
  template <class Visit>
  void for_each_around(std::size_t cell, const Visit& visit) const {
    const std::size_t column = cell % cols, row = cell / cols;
    for (std::size_t y = row > 0 ? row - 1 : 0; y < std::min(row + 2, rows); ++y) {
      for (std::size_t x = column > 0 ? column - 1 : 0; x < std::min(column + 2, cols); ++x)
        visit(y * cols + x);
    }
  }
};

}  // namespace purnel
