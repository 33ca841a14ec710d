/*
 * Finds travel inside an area by a search over grid cells in which cells near the edge cost more.
 * `reach_goal` leaves the cheapest known way to each cell in `reached_`, `cell_path` reads it
 * back, `without_corners` replaces bends by straight lines, and `as_stitches` joins the exact ends
 * and divides the result into stitches. These must run in that order, because the memory of the
 * search is shared by the whole thread and the next search overwrites it. If no such way exists
 * and there is slack, `route_with_hop` joins two searches across a gap.
 */
#include "design/travel/routes/find_route.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <vector>

#include "base/budget.h"
#include "base/numbers.h"
#include "design/travel/routes/open_cells.h"
#include "design/travel/routes/reached_cells.h"
#include "design/travel/routes/within_reach.h"
#include "design/travel/segments.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

using Cell = RouteGrid::Cell;

// Paid in lots of 100 cells, 600 steps at a time, so the inner loop seldom has to call `spend`.
constexpr std::size_t cells_paid_at_once = 100;
constexpr double steps_per_cell = 6;

constexpr double diagonal = 1.4142135623730951;

/// After so many cells there may be no way that is short enough. To make sure takes about as long as to look
/// at them.
constexpr std::size_t cells_before_doubt = 40'000;

/// Steps add up to a little more or less in another order. A way that is no better than that isn't followed.
constexpr double same_cost = 1e-6;

struct Step {
  std::int32_t down;
  std::int32_t right;
};
constexpr std::array<Step, 8> steps{{{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}}};

using ByClearance = std::array<double, 4>;

/// Travel along the edge of the area costs four times as much as inside, and there is none outside.
constexpr ByClearance weights{std::numeric_limits<double>::infinity(), 4, 4, 1};

ByClearance step_costs(double step) {
  return {step * weights[0], step * weights[1], step * weights[2], step * weights[3]};
}

class RouteSearch {
 public:
  RouteSearch(const RouteGrid& grid, double most_length)
      : grid_(grid),
        most_length_(most_length),
        columns_(grid.columns()),
        reached_(kept_reached()),
        open_(kept_open()),
        straight_(step_costs(grid.cell_size())),
        slanted_(step_costs(diagonal * grid.cell_size())) {}

  std::optional<Polyline> route_grid_search(Point from, Point to, double slack) {
    std::optional<Cell> goal = grid_.free_cell(to, 0);
    if (!goal) return std::nullopt;
    // The start is sought only in the goal's part of the area, as no way inside leads from one
    // part to another.
    std::optional<Cell> start = grid_.free_cell(from, slack, grid_.component(*goal));
    if (!start) return std::nullopt;
    auto search = [&]() -> std::optional<Polyline> {
      if (!reach_goal({from, *start}, {to, *goal})) return std::nullopt;
      return as_stitches(from, to, without_corners(cell_path(*start, *goal)));
    };
    // The key holds every input besides the grid that the result depends on. Whatever else the
    // search comes to depend on must be added to it.
    return grid_.known_routes().get({from.x, from.y, to.x, to.y, slack, most_length_}, search);
  }

 private:
  double entry_cost(Cell cell, bool is_straight) const {
    return (is_straight ? straight_ : slanted_)[grid_.clearance(cell)];
  }

  bool reach_goal(RouteEnd start, RouteEnd goal);
  void go_on_from(const OpenCell& here, Point target);
  std::vector<Cell> cell_path(Cell start, Cell goal) const;
  std::vector<Cell> without_corners(const std::vector<Cell>& path) const;
  bool is_shortcut(Cell from, Cell to, double allowed_cost) const;
  std::optional<Polyline> as_stitches(Point from, Point to, const std::vector<Cell>& cells) const;

  // Memory that every search of a thread uses again.
  static ReachedCells& kept_reached() {
    thread_local ReachedCells cells;
    return cells;
  }
  static OpenCells& kept_open() {
    thread_local OpenCells cells;
    return cells;
  }

  const RouteGrid& grid_;
  double most_length_;
  std::uint32_t columns_;
  ReachedCells& reached_;
  OpenCells& open_;
  ByClearance straight_;
  ByClearance slanted_;
};

bool RouteSearch::reach_goal(RouteEnd start, RouteEnd goal) {
  reached_.start(grid_.size());
  // The start is its own parent; `cell_path` stops there.
  reached_.reach(start.cell, 0, start.cell);
  Point target = grid_.center(goal.cell);
  // What is left counts twice: that makes the search run for the goal.
  double whole = distance(grid_.center(start.cell), target);
  // `OpenCells` needs the highest cost beforehand. `go_on_from` only lets through cells whose cost
  // and rest come to 4 * `most_length_` or less, so twice the rest plus the cost can't exceed 8
  // times that length.
  open_.start(std::fmax(2 * whole, 8 * most_length_));
  open_.add(start.cell, 2 * whole, 0);

  OpenCell here;
  std::size_t looked_at = 0;
  while (open_.take(here)) {
    // A cell is filed again when a cheaper way to it turns up; its older entries are skipped here.
    if (here.cost > reached_.cost(here.cell) + same_cost) continue;
    // As the rest counts twice, the way found need not be the cheapest there is.
    if (here.cell == goal.cell) return true;
    if (looked_at % cells_paid_at_once == 0) spend(cells_paid_at_once * steps_per_cell);
    // Asked just once, at the 40,000th cell. If the answer is no, the search runs on to its end.
    if (++looked_at == cells_before_doubt && is_surely_too_far(grid_, start, goal, most_length_))
      return false;
    go_on_from(here, target);
  }
  return false;
}

/// All eight steps are weighed before any is taken: a processor can't guess which of them pay.
void RouteSearch::go_on_from(const OpenCell& here, Point target) {
  std::uint32_t row = here.cell / columns_;
  std::uint32_t column = here.cell % columns_;
  // The border is tested first, or the subtraction would wrap around in the top row.
  bool up = row > 0 && grid_.clearance(here.cell - columns_) != 0;
  bool down = row + 1 < grid_.rows() && grid_.clearance(here.cell + columns_) != 0;
  bool left = column > 0 && grid_.clearance(here.cell - 1) != 0;
  bool right = column + 1 < columns_ && grid_.clearance(here.cell + 1) != 0;
  // Never between two outside cells, nor round the corner of one.
  const std::array is_open{up, down, left, right, up && left, up && right, down && left, down && right};

  // Not filled at first: an entry is read below only if its bit in `cheaper` is set, which happens
  // right after it is written.
  std::array<double, steps.size()> costs;
  unsigned cheaper = 0;
#pragma GCC unroll 8
  for (std::size_t i = 0; i < steps.size(); ++i) {
    if (!is_open[i]) continue;
    // The sum is unsigned and a step back wraps around to the right cell: with 100 columns, up
    // from 250 gives 150.
    Cell to = here.cell + steps[i].down * columns_ + steps[i].right;
    costs[i] = here.cost + entry_cost(to, steps[i].down == 0 || steps[i].right == 0);
    // A slanted step into an outside cell costs infinity, which is never below what is known, so
    // its bit stays clear.
    cheaper |= unsigned{costs[i] < reached_.cost(to) - same_cost} << i;
  }
  for (; cheaper != 0; cheaper &= cheaper - 1) {
    auto i = static_cast<std::size_t>(std::countr_zero(cheaper));
    double rest = distance(grid_.center(column + steps[i].right, row + steps[i].down), target);
    // Along the edge a way costs four times its length. One that needs more than 4 *
    // `most_length_` is therefore too long wherever it runs.
    if (costs[i] + rest > 4 * most_length_) continue;
    Cell to = here.cell + steps[i].down * columns_ + steps[i].right;
    reached_.reach(to, costs[i], here.cell);
    open_.add(to, 2 * rest + costs[i], costs[i]);
  }
}

std::vector<Cell> RouteSearch::cell_path(Cell start, Cell goal) const {
  std::vector<Cell> path{goal};
  while (path.back() != start) path.push_back(reached_.parent(path.back()));
  std::reverse(path.begin(), path.end());
  return path;
}

std::vector<Cell> RouteSearch::without_corners(const std::vector<Cell>& path) const {
  // Running totals, so the cost between two cells of the path is a difference: with 0, 1, 5, 6 it
  // is 5 from the second to the last.
  std::vector<double> costs(path.size());
  for (std::size_t i = 1; i < path.size(); ++i) {
    bool straight =
        path[i] / columns_ == path[i - 1] / columns_ || path[i] % columns_ == path[i - 1] % columns_;
    costs[i] = costs[i - 1] + entry_cost(path[i], straight);
  }
  std::vector<Cell> kept{path.front()};
  for (std::size_t i = 0; i + 1 < path.size();) {
    // The next cell is accepted unasked, so each round moves on even where no shortcut holds.
    std::size_t next = i + 1;
    while (next + 1 < path.size() && is_shortcut(path[i], path[next + 1], costs[next + 1] - costs[i])) ++next;
    kept.push_back(path[next]);
    i = next;
  }
  return kept;
}

/// Whether the straight line stays inside and costs no more than the way that was found.
bool RouteSearch::is_shortcut(Cell from, Cell to, double allowed_cost) const {
  Point a = grid_.center(from);
  Point b = grid_.center(to);
  double size = distance(a, b);
  // Samples lie at most half a cell apart. A line of 2 over cells of 0.5 gets 8 samples of 0.25;
  // it costs 2 well inside and 8 along the edge.
  double samples = std::fmax(std::ceil(size / (0.5 * grid_.cell_size())), 1);
  double cost = 0;
  for (double step = 1; step <= samples; ++step) {
    std::optional<Cell> cell = grid_.cell_at(a + (b - a) * ((step - 0.5) / samples));
    if (!cell || grid_.clearance(*cell) == 0) return false;
    cost += size / samples * weights[grid_.clearance(*cell)];
  }
  return cost <= allowed_cost + 1e-6;
}

std::optional<Polyline> RouteSearch::as_stitches(Point from, Point to, const std::vector<Cell>& cells) const {
  Polyline line{from};
  double near_end = cells_at_route_ends * grid_.cell_size();
  for (Cell cell : cells) {
    Point center = grid_.center(cell);
    // Centers close to either end are left out, so the line runs directly to the exact points
    // without a jog.
    if (distance(center, from) > near_end && distance(center, to) > near_end) line.push_back(center);
  }
  line.push_back(to);
  // The search limits weighted cost, not length, so the true length is checked here.
  if (polyline_length(line) > most_length_) return std::nullopt;

  Polyline stitches;
  for (std::size_t i = 1; i < line.size(); ++i) {
    // With a longest stitch of 3, a stretch of 7 becomes 3 equal stitches of about 2.33.
    double count = std::fmax(std::ceil(distance(line[i - 1], line[i]) / longest_travel_stitch), 1);
    for (double step = 1; step < count; ++step) {
      stitches.push_back(line[i - 1] + (line[i] - line[i - 1]) * (step / count));
    }
    stitches.push_back(line[i]);
  }
  return stitches;
}

double length_from(Point from, const Polyline& line) {
  return line.empty() ? 0 : distance(from, line.front()) + polyline_length(line);
}

/// Over the narrowest gap between the parts of the area that the two points lie in.
std::optional<Polyline> route_with_hop(const RouteGrid& grid, Point from, Point to, double most_length,
                                       double slack) {
  std::optional<Cell> end = grid.free_cell(to, 0);
  std::optional<Cell> start = grid.free_cell(from, slack);
  // Within a single part a hop is no help; the search before has already failed there.
  if (!end || !start || grid.component(*start) == grid.component(*end)) return std::nullopt;
  std::optional<GridJoin> join = grid.join(grid.component(*start), grid.component(*end), slack);
  if (!join) return std::nullopt;

  RouteSearch search(grid, most_length);
  std::optional<Polyline> route = search.route_grid_search(from, grid.center(join->from), slack);
  if (!route) return std::nullopt;
  Point landing = grid.center(join->to);
  route->push_back(landing);
  // The landing is already in the route, and a route leaves out its own first point, so nothing is
  // doubled when the two are joined.
  std::optional<Polyline> rest = search.route_grid_search(landing, to, 0);
  if (!rest) return std::nullopt;
  route->insert(route->end(), rest->begin(), rest->end());
  // Each half was held to the limit only by itself: 60 and 60 both pass a limit of 100 but fail
  // together.
  if (length_from(from, *route) > most_length) return std::nullopt;
  return route;
}

}  // namespace

std::optional<Polyline> find_route(const RouteGrid& grid, Point from, Point to, double most_length,
                                   double slack) {
  if (is_beyond_routing(from, to, most_length)) return std::nullopt;
  std::optional<Polyline> route = RouteSearch(grid, most_length).route_grid_search(from, to, slack);
  // A hop is tried only with slack, as it has to cross ground outside the area.
  if (route || !(slack > 0)) return route;
  return route_with_hop(grid, from, to, most_length, slack);
}

}  // namespace purnel
