#include "stitch/patterns/meander.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/polyline.h"
#include "stitch/pattern_limits.h"
#include "stitch/patterns/clip_area.h"

namespace purnel {

namespace {

constexpr double shortest_stitch_length = 5;
constexpr double steps_per_grid_point = 20;

/// Xorshift. A saved design must sew tomorrow as it does today, so nothing here may change.
class Dice {
 public:
  explicit Dice(std::uint64_t seed) : state_((seed == 0 ? 1 : seed) ^ 0x9e3779b97f4a7c15) {}

  void shuffle(std::span<std::size_t> entries) {
    for (std::size_t count = entries.size(); count >= 2; --count) {
      state_ ^= state_ << 13;
      state_ ^= state_ >> 7;
      state_ ^= state_ << 17;
      std::swap(entries[count - 1], entries[state_ % count]);
    }
  }

 private:
  std::uint64_t state_;
};

/// The grid, and which of its points are still to be visited. Points are numbered row by row.
class Maze {
 public:
  Maze(const ClipArea& area, Point corner, double step, std::size_t columns, std::size_t rows,
       std::uint64_t seed)
      : area_(area), columns_(columns), dice_(seed) {
    for (std::size_t row = 0; row < rows; ++row) {
      for (std::size_t column = 0; column < columns; ++column) {
        points_.push_back(corner + step * Point{static_cast<double>(column), static_cast<double>(row)});
        is_open_.push_back(area.holds_point(points_.back()));
      }
    }
  }

  std::size_t size() const { return points_.size(); }
  bool is_open(std::size_t index) const { return is_open_[index]; }

  /// Depth first; every point that the walk stands on, on its way back too.
  Polyline walk_from(std::size_t start) {
    is_open_[start] = false;
    std::vector<std::size_t> branch = {start};
    Polyline path;
    while (!branch.empty()) {
      path.push_back(points_[branch.back()]);
      if (std::optional<std::size_t> next = choose_step(branch.back())) {
        is_open_[*next] = false;
        branch.push_back(*next);
      } else {
        branch.pop_back();
      }
    }
    return path;
  }

 private:
  std::optional<std::size_t> choose_step(std::size_t from) {
    std::array<std::size_t, 4> places{};
    std::size_t count = 0, column = from % columns_;
    if (column > 0) places[count++] = from - 1;
    if (column + 1 < columns_) places[count++] = from + 1;
    if (from >= columns_) places[count++] = from - columns_;
    if (from + columns_ < size()) places[count++] = from + columns_;
    std::span neighbours(places.data(), count);
    dice_.shuffle(neighbours);
    for (std::size_t next : neighbours) {
      if (is_open_[next] && area_.holds_stitch(points_[from], points_[next])) return next;
    }
    return std::nullopt;
  }

  const ClipArea& area_;
  std::size_t columns_;
  Dice dice_;
  Polyline points_;
  std::vector<bool> is_open_;
};

/// Only the middle of each step stays: that cuts every corner, and turns back before a dead end.
Polyline cut_corners(const Polyline& path) {
  Polyline line = {path.front()};
  line.reserve(2 * path.size());
  for (std::size_t i = 1; i < path.size(); ++i) {
    for (double share : {0.3, 0.7}) line.push_back(path[i - 1] + share * (path[i] - path[i - 1]));
  }
  line.push_back(path.back());
  return line;
}

}  // namespace

std::optional<std::vector<Polyline>> meander_fill(std::span<const Ring> rings, FillRule rule, double step,
                                                  double stitch_length, std::uint64_t seed) {
  std::vector<Polyline> lines;
  Box box = box_around(rings);
  if (is_empty(box) || !(step > 0)) return lines;
  double columns = std::ceil((box.max.x - box.min.x) / step) + 1;
  double rows = std::ceil((box.max.y - box.min.y) / step) + 1;
  if (!(columns * rows <= most_meander_points.number)) return std::nullopt;
  spend(columns * rows * steps_per_grid_point);

  ClipArea area(rings, rule);
  Maze maze(area, box.min, step, to_count<std::size_t>(columns), to_count<std::size_t>(rows), seed);
  stitch_length = std::max(stitch_length, shortest_stitch_length);
  for (std::size_t start = 0; start < maze.size(); ++start) {
    if (!maze.is_open(start)) continue;
    Polyline path = maze.walk_from(start);
    if (path.size() < 2) continue;
    spend(static_cast<double>(path.size()) * (2 + step / stitch_length) * steps_per_point);
    for (Polyline& piece : clip_lines_to_shape(subdivide_polyline(cut_corners(path), stitch_length), area)) {
      lines.push_back(std::move(piece));
    }
  }
  return lines;
}

}  // namespace purnel
