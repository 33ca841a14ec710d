#include "design/travel/routes/within_reach.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "base/budget.h"
#include "base/numbers.h"

namespace purnel {

namespace {

using Cell = RouteGrid::Cell;
using Length = std::uint16_t;

// What a step to a neighbour counts. Counted so, a straight line comes out at most 8 % too long.
constexpr Length along_side = 5;
constexpr Length across = 7;
constexpr double most_detour = 1.08;

constexpr double steps_per_cell = 2;
constexpr double steps_per_cell_of_grid = 0.02;

/// Where the part of a route that surely keeps to the area may begin or end.
std::vector<Cell> cells_at(const RouteGrid& grid, RouteEnd end) {
  constexpr auto window = static_cast<int>(cells_at_route_ends) + 1;
  std::vector<Cell> cells{end.cell};
  for (int down = -window; down <= window; ++down) {
    for (int right = -window; right <= window; ++right) {
      std::optional<Cell> cell = grid.cell_at(end.point + Point{1.0 * right, 1.0 * down} * grid.cell_size());
      if (cell && grid.clearance(*cell) != 0 &&
          distance(grid.center(*cell), end.point) <= cells_at_route_ends * grid.cell_size()) {
        cells.push_back(*cell);
      }
    }
  }
  return cells;
}

/// Marks the cells to which a way over inside cells is shorter than `too_long`. It may cut corners, as a
/// route does.
std::vector<bool> cells_within(const RouteGrid& grid, std::vector<Cell> starts, Length too_long) {
  std::vector<bool> is_reached(grid.size());
  std::vector<Length> lengths(grid.size(), too_long);
  for (Cell start : starts) lengths[start] = 0;
  std::array<std::vector<Cell>, across + 1> waiting{std::move(starts)};  // by length, round and round

  auto offer = [&](Cell cell, unsigned length) {
    if (length >= lengths[cell] || grid.clearance(cell) == 0) return;
    lengths[cell] = static_cast<Length>(length);
    waiting[length % waiting.size()].push_back(cell);
  };
  std::size_t looked_at = 0;
  const Cell columns = grid.columns();
  for (unsigned length = 0; length < too_long; ++length) {
    std::vector<Cell>& front = waiting[length % waiting.size()];
    looked_at += front.size();
    for (Cell cell : front) {
      if (lengths[cell] != length) continue;
      is_reached[cell] = true;
      bool left = cell % columns > 0, right = cell % columns + 1 < columns;
      if (left) offer(cell - 1, length + along_side);
      if (right) offer(cell + 1, length + along_side);
      for (Cell beside : {cell - columns, cell + columns}) {
        if (beside >= grid.size()) continue;  // above the first row too
        offer(beside, length + along_side);
        if (left) offer(beside - 1, length + across);
        if (right) offer(beside + 1, length + across);
      }
    }
    front.clear();
  }
  spend(static_cast<double>(looked_at) * steps_per_cell +
        static_cast<double>(grid.size()) * steps_per_cell_of_grid);
  return is_reached;
}

}  // namespace

bool is_surely_too_far(const RouteGrid& grid, RouteEnd start, RouteEnd goal, double most_length) {
  double too_long = most_detour * along_side * (most_length / grid.cell_size() + 2 * cells_at_route_ends) + 1;
  if (!(too_long < std::numeric_limits<Length>::max())) return false;
  auto is_reached = grid.known_reach().get({start.point.x, start.point.y, start.cell, most_length}, [&] {
    return std::make_shared<const std::vector<bool>>(
        cells_within(grid, cells_at(grid, start), to_count<Length>(too_long)));
  });
  return std::ranges::none_of(cells_at(grid, goal), [&](Cell cell) { return (*is_reached)[cell]; });
}

}  // namespace purnel
