#include "design/travel/routes/rough_distance.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "base/numbers.h"

namespace purnel {

namespace {

constexpr int block = 4;  // cells along its side

// What a step from one corner of a block to another counts.
constexpr int along_side = 5;
constexpr int across = 7;

// A way in eight directions is at most 8.3 % longer than one in any direction. Its ends are moved to the
// nearest corners, and a route may leave out its first and last cells.
constexpr double most_detour = 1.09;
constexpr double cells_at_ends = 12;

struct Corner {
  int column = 0;
  int row = 0;
};

/// Searches the corners of the blocks that have an inside cell, the most promising first. Those blocks hold
/// the whole area, so no way inside it is shorter than the shortest one over them.
class RoughSearch {
 public:
  RoughSearch(const RouteGrid& grid, RouteGrid::Cell goal, int most_steps)
      : grid_(grid),
        columns_(static_cast<int>(grid.columns()) / block + 2),
        goal_(corner_at(goal)),
        most_steps_(most_steps),
        steps_(static_cast<std::size_t>(columns_) * (grid.rows() / block + 2), most_steps + 1) {}

  bool reaches_goal(RouteGrid::Cell start) {
    offer(corner_at(start), 0);
    while (!open_.empty()) {
      std::ranges::pop_heap(open_, std::greater{}, &Open::expected);
      Open here = open_.back();
      open_.pop_back();
      int steps = steps_to(here.corner);
      if (steps == here.expected) return true;
      if (steps + steps_left(here.corner) == here.expected) go_on_from(here.corner, steps);
    }
    return false;
  }

 private:
  struct Open {
    int expected = 0;
    Corner corner;
  };

  Corner corner_at(RouteGrid::Cell cell) const {
    return {(static_cast<int>(cell % grid_.columns()) + block / 2) / block,
            (static_cast<int>(cell / grid_.columns()) + block / 2) / block};
  }

  int& steps_to(Corner corner) {
    return steps_[static_cast<std::size_t>(corner.row * columns_ + corner.column)];
  }

  int steps_left(Corner from) const {
    int wide = std::abs(from.column - goal_.column), high = std::abs(from.row - goal_.row);
    return along_side * std::abs(wide - high) + across * std::min(wide, high);
  }

  void offer(Corner corner, int steps) {
    int expected = steps + steps_left(corner);
    if (expected > most_steps_ || steps >= steps_to(corner)) return;
    steps_to(corner) = steps;
    open_.push_back({expected, corner});
    std::ranges::push_heap(open_, std::greater{}, &Open::expected);
  }

  void go_on_from(Corner here, int steps) {
    for (int down : {-1, 1}) {
      for (int right : {-1, 1}) {
        Corner opposite{here.column + right, here.row + down};
        if (!has_inside_cell({std::min(here.column, opposite.column), std::min(here.row, opposite.row)}))
          continue;
        offer(opposite, steps + across);
        offer({here.column, opposite.row}, steps + along_side);
        offer({opposite.column, here.row}, steps + along_side);
      }
    }
  }

  bool has_inside_cell(Corner top_left) const {
    if (top_left.column < 0 || top_left.row < 0) return false;
    auto left = static_cast<std::uint32_t>(top_left.column * block);
    auto top = static_cast<std::uint32_t>(top_left.row * block);
    for (std::uint32_t row = top; row < std::min(top + block, grid_.rows()); ++row) {
      for (std::uint32_t column = left; column < std::min(left + block, grid_.columns()); ++column)
        if (grid_.clearance(row * grid_.columns() + column) != 0) return true;
    }
    return false;
  }

  const RouteGrid& grid_;
  int columns_;
  Corner goal_;
  int most_steps_;
  std::vector<int> steps_;  // to each corner
  std::vector<Open> open_;
};

}  // namespace

bool is_surely_too_far(const RouteGrid& grid, RouteGrid::Cell start, RouteGrid::Cell goal,
                       double most_length) {
  double blocks = most_detour * (most_length / grid.cell_size() + cells_at_ends) / block;
  int most_steps = std::min(to_count<int>(blocks * along_side), 1 << 30);
  return !RoughSearch(grid, goal, most_steps).reaches_goal(start);
}

}  // namespace purnel
