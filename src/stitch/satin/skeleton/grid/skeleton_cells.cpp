#include "stitch/satin/skeleton/grid/skeleton_cells.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/box.h"
#include "geom/rasters/thinning.h"
#include "geom/winding.h"

namespace purnel {

namespace {

constexpr std::uint8_t outside = 0, inside = 1, flooded = 2;

/// With a margin of two cells at least, so that the outside is in one piece.
Raster grid_over(const Shape& rings, double cell) {
  Box box = box_around(rings);
  auto count = [cell](double size) { return to_count<std::size_t>(std::ceil(size / cell)) + 5; };
  return Raster(box.min - Point{2 * cell, 2 * cell}, cell, count(box.max.x - box.min.x),
                count(box.max.y - box.min.y));
}

/// Gives a new value to the seed and to all cells like it that hang on it by their sides. Tells their number.
/// It goes as `flood_stretches` does, but where that asks about each cell, this skips whole runs with
/// `find_cell`.
std::size_t flood(Raster& grid, std::size_t seed, std::uint8_t value) {
  std::uint8_t old = grid.cells[seed];
  std::size_t count = 0;
  std::vector<std::size_t> waiting = {seed};
  auto end_of_run = [&](std::size_t from, std::size_t end) {
    return find_cell(grid.cells, inside, from, end);  // only the shape itself parts one region from another
  };
  auto add_runs = [&](std::size_t from, std::size_t end) {
    for (; (from = find_cell(grid.cells, old, from, end)) < end; from = end_of_run(from, end))
      waiting.push_back(from);
  };
  while (!waiting.empty()) {
    std::size_t first = waiting.back(), row_start = first - first % grid.columns;
    waiting.pop_back();
    if (grid.cells[first] != old) continue;
    std::size_t end = end_of_run(first, row_start + grid.columns);
    while (first > row_start && grid.cells[first - 1] == old) --first;
    std::fill_n(&grid.cells[first], end - first, value);
    count += end - first;
    if (row_start > 0) add_runs(first - grid.columns, end - grid.columns);
    if (row_start + grid.columns < grid.cells.size()) add_runs(first + grid.columns, end + grid.columns);
  }
  return count;
}

/// Outside cells that the shape encloses.
struct Pocket {
  std::size_t seed = 0;
  Point centre;  // of the seed
  std::size_t size = 0;
  bool is_hole = false;
};

/// A hole's narrow corners may come apart in the raster: only its largest pocket stands for it.
void mark_pocket_of(const Ring& hole, std::vector<Pocket>& pockets) {
  Box box = box_around(hole);
  Pocket* largest = nullptr;
  for (Pocket& pocket : pockets) {
    if (largest && pocket.size < largest->size) continue;
    if (holds(box, pocket.centre) && winding_number(hole, pocket.centre) % 2 != 0) largest = &pocket;
  }
  if (largest) largest->is_hole = true;
}

/// Each pocket that only the raster has made would put a loop into the skeleton.
void fill_false_pockets(const Shape& rings, Raster& grid) {
  std::size_t end = grid.cells.size();
  flood(grid, 0, flooded);
  std::vector<Pocket> pockets;
  for (std::size_t seed = 0; (seed = find_cell(grid.cells, outside, seed, end)) < end;)
    pockets.push_back({seed, grid.centre(seed), flood(grid, seed, flooded)});
  for (std::size_t i = 1; i < rings.size(); ++i) mark_pocket_of(rings[i], pockets);
  for (const Pocket& pocket : pockets)
    if (!pocket.is_hole) flood(grid, pocket.seed, inside);
  for (std::uint8_t& cell : grid.cells) cell &= inside;
}

/// Zhang and Suen's rules, which peel opposite sides in turn.
constexpr bool may_be_peeled(unsigned mask, bool first_pass) {
  auto has = [mask](int k) { return has_neighbour(mask, k); };
  int count = std::popcount(mask), rises = 0;
  for (int k = 0; k < 8; ++k) rises += !has(k) && has(k + 1);
  if (count < 2 || count > 6 || rises != 1) return false;
  bool up = has(0), right = has(2), down = has(4), left = has(6);
  return first_pass ? !(right && down && (up || left)) : !(up && left && (right || down));
}

constexpr PeelingRules peeling_rules = peeling_rules_of(may_be_peeled);
static_assert(std::ranges::count(peeling_rules[0], true) == 34);

}  // namespace

SkeletonGrid skeleton_cells(const Shape& rings, double cell) {
  Raster grid = grid_over(rings, cell);
  spend(static_cast<double>(grid.cells.size()));
  fill_rings(rings, grid);
  fill_false_pockets(rings, grid);
  peel(grid, peeling_rules);
  remove_simple_points(grid, 2);
  return grid;
}

}  // namespace purnel
