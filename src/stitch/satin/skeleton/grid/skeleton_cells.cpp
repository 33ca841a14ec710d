#include "stitch/satin/skeleton/grid/skeleton_cells.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

#include "base/numbers.h"
#include "geom/box.h"
#include "geom/winding.h"

namespace purnel {

namespace {

constexpr std::uint8_t outside = 0, inside = 1, flooded = 2;

/// The first cell from `from` on that holds the value; `end` when there is none before it.
std::size_t find_cell(const Raster& grid, std::uint8_t value, std::size_t from, std::size_t end) {
  const std::uint8_t* cells = grid.cells.data();
  const void* found = std::memchr(cells + from, value, end - from);
  return found ? static_cast<std::size_t>(static_cast<const std::uint8_t*>(found) - cells) : end;
}

/// With a margin of two cells at least, so that the outside is in one piece.
Raster grid_over(const Shape& rings, double cell) {
  Box box = box_around(rings);
  auto count = [cell](double size) { return to_count<std::size_t>(std::ceil(size / cell)) + 5; };
  return Raster(box.min - Point{2 * cell, 2 * cell}, cell, count(box.max.x - box.min.x),
                count(box.max.y - box.min.y));
}

/// Gives a new value to the seed and to all cells like it that hang on it by their sides. Tells their number.
std::size_t flood(Raster& grid, std::size_t seed, std::uint8_t value) {
  std::uint8_t old = grid.cells[seed];
  std::size_t count = 0;
  std::vector<std::size_t> waiting = {seed};
  auto end_of_run = [&](std::size_t from, std::size_t end) {
    return find_cell(grid, inside, from, end);  // only the shape itself parts one region from another
  };
  auto add_runs = [&](std::size_t from, std::size_t end) {
    for (; (from = find_cell(grid, old, from, end)) < end; from = end_of_run(from, end))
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
  for (std::size_t seed = 0; (seed = find_cell(grid, outside, seed, end)) < end;)
    pockets.push_back({seed, grid.centre(seed), flood(grid, seed, flooded)});
  for (std::size_t i = 1; i < rings.size(); ++i) mark_pocket_of(rings[i], pockets);
  for (const Pocket& pocket : pockets)
    if (!pocket.is_hole) flood(grid, pocket.seed, inside);
  for (std::uint8_t& cell : grid.cells) cell &= inside;
}

// When a cell may go, by its `neighbour_mask`.
constexpr std::uint8_t in_first_pass = 1, in_second_pass = 2, as_simple_point = 4;

constexpr std::uint8_t thinning_rules(std::uint8_t mask) {
  auto has = [mask](int k) { return (mask >> k % 8 & 1) != 0; };
  int count = std::popcount(mask), rises = 0, groups = 0;
  for (int k = 0; k < 8; ++k) rises += !has(k) && has(k + 1);
  // Two neighbours at the cell's sides touch each other across the corner between them.
  for (int side = 0; side < 8; side += 2) groups += !has(side) && (has(side + 1) || has(side + 2));

  std::uint8_t rules = count >= 2 && groups == 1 ? as_simple_point : 0;
  if (count < 2 || count > 6 || rises != 1) return rules;
  bool up = has(0), right = has(2), down = has(4), left = has(6);
  if (!(right && down && (up || left))) rules |= in_first_pass;
  if (!(up && left && (right || down))) rules |= in_second_pass;
  return rules;
}

constexpr std::array<std::uint8_t, 256> thinning_table = [] {
  std::array<std::uint8_t, 256> table{};
  for (std::size_t mask = 0; mask < 256; ++mask)
    table[mask] = thinning_rules(static_cast<std::uint8_t>(mask));
  return table;
}();
static_assert(std::ranges::count_if(thinning_table, [](int rules) { return rules & in_first_pass; }) == 34);
static_assert(std::ranges::count_if(thinning_table, [](int rules) { return rules & as_simple_point; }) ==
              108);

bool may_go(const Raster& grid, std::size_t cell, std::uint8_t rule) {
  return grid.cells[cell] && (thinning_table[neighbour_mask(cell, grid)] & rule);
}

/// Zhang and Suen's thinning: two passes in turn peel opposite sides, each judging all cells before it
/// removes any. Only cells beside a removed one are looked at again.
void peel(Raster& grid) {
  std::vector<std::size_t> current = set_cells(grid), next, leaving;
  std::erase_if(current, [&](std::size_t cell) { return neighbour_mask(cell, grid) == 255; });
  std::vector<std::uint8_t> is_next(grid.cells.size());
  while (!current.empty()) {
    for (std::uint8_t pass : {in_first_pass, in_second_pass}) {
      leaving.clear();
      for (const std::vector<std::size_t>* list : {&current, &next}) {
        for (std::size_t cell : *list)
          if (may_go(grid, cell, pass)) leaving.push_back(cell);
      }
      for (std::size_t cell : leaving) grid.cells[cell] = outside;
      for (std::size_t cell : leaving) {
        for (std::size_t beside : neighbours_of(cell, grid)) {
          if (!grid.cells[beside] || is_next[beside]) continue;
          is_next[beside] = true;
          next.push_back(beside);
        }
      }
    }
    for (std::size_t cell : next) is_next[cell] = false;
    current.swap(next);
    next.clear();
  }
}

/// Peeling leaves the corners of stairs, which would all look like forks.
void remove_simple_points(Raster& grid) {
  std::vector<std::size_t> left = set_cells(grid);
  do {
    for (std::size_t cell : left)
      if (may_go(grid, cell, as_simple_point)) grid.cells[cell] = outside;
  } while (std::erase_if(left, [&](std::size_t cell) { return !grid.cells[cell]; }) > 0);
}

}  // namespace

std::vector<std::size_t> set_cells(const Raster& grid) {
  std::vector<std::size_t> found;
  std::size_t end = grid.cells.size();
  for (std::size_t cell = 0; (cell = find_cell(grid, inside, cell, end)) < end;) {
    for (; cell < end && grid.cells[cell] == inside; ++cell) found.push_back(cell);
  }
  return found;
}

SkeletonGrid skeleton_cells(const Shape& rings, double cell) {
  Raster grid = grid_over(rings, cell);
  fill_rings(rings, grid);
  fill_false_pockets(rings, grid);
  peel(grid);
  remove_simple_points(grid);
  return grid;
}

}  // namespace purnel
