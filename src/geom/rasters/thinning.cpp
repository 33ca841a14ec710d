/*
 * Thins a raster in place by clearing cells according to their eight neighbours. Peeling gathers
 * the cells of a pass before it clears them, while the removal of simple points clears at once, so
 * that later cells see the change. Neighbours are read without bounds checks, hence no set cell
 * may lie on the border.
 */
#include "geom/rasters/thinning.h"

#include <bit>
#include <cstdint>
#include <vector>

namespace purnel {

void peel(Raster& grid, const PeelingRules& rules, std::size_t most_rounds) {
  // Only cells beside one that went in this round or in the one before are looked at again.
  std::vector<std::size_t> current = set_cells(grid), next, leaving;
  std::erase_if(current, [&](std::size_t cell) { return neighbour_mask(cell, grid) == 255; });
  std::vector<std::uint8_t> is_next(grid.cells.size());
  for (std::size_t round = 0; round < most_rounds && !current.empty(); ++round) {
    for (const std::array<bool, 256>& goes : rules) {
      leaving.clear();
      // `next` already holds cells beside those cleared by this round's first pass, so the second
      // pass judges them too. A cell in both lists may be gathered twice, which only clears it
      // again.
      for (const std::vector<std::size_t>* list : {&current, &next}) {
        for (std::size_t cell : *list)
          if (grid.cells[cell] && goes[neighbour_mask(cell, grid)]) leaving.push_back(cell);
      }
      for (std::size_t cell : leaving) grid.cells[cell] = 0;
      for (std::size_t cell : leaving) {
        for (std::size_t beside : neighbours_of(cell, grid)) {
          if (!grid.cells[beside] || is_next[beside]) continue;
          is_next[beside] = true;
          next.push_back(beside);
        }
      }
    }
    // Resets just the flags that were set, and must come before the swap.
    for (std::size_t cell : next) is_next[cell] = false;
    current.swap(next);
    next.clear();
  }
}

void remove_simple_points(Raster& grid, int least_neighbours, std::size_t most_rounds) {
  std::vector<std::size_t> left = set_cells(grid);
  for (std::size_t round = 0; round < most_rounds; ++round) {
    for (std::size_t cell : left) {
      unsigned mask = neighbour_mask(cell, grid);
      // Set neighbours at bits 0 and 2 form one group, so such a stair corner goes if
      // `least_neighbours` is at most 2. Bits 0 and 4, a straight line, form two, and the cell
      // stays.
      if (neighbour_groups(mask) == 1 && std::popcount(mask) >= least_neighbours) grid.cells[cell] = 0;
    }
    if (std::erase_if(left, [&](std::size_t cell) { return !grid.cells[cell]; }) == 0) return;
  }
}

}  // namespace purnel
