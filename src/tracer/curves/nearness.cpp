#include "tracer/curves/nearness.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/numbers.h"

namespace purnel {
namespace {

/// Finds a target near each point of a line. The last answer's neighbours in the list nearly always hold the
/// next one, so the grid that answers any question is only built when they have failed several times.
class NearbyTargets {
 public:
  NearbyTargets(std::span<const Point> targets, double reach) : targets_(targets), reach_(reach) {}

  bool has_one_near(Point point) {
    if (search_around_last(point, neighbours)) return true;
    if (full_searches_left_ == 0) return search_grid(point);
    --full_searches_left_;
    return search_around_last(point, targets_.size());
  }

 private:
  static constexpr std::size_t neighbours = 32;

  bool try_target(Point point, std::size_t index) {
    if (!(distance(point, targets_[index]) <= reach_)) return false;
    last_ = index;
    return true;
  }

  bool search_around_last(Point point, std::size_t farthest) {
    for (std::size_t away = 0; away < farthest; ++away) {
      if (last_ + away < targets_.size() && try_target(point, last_ + away)) return true;
      if (away < last_ && try_target(point, last_ - away - 1)) return true;
    }
    return false;
  }

  /// Far cells may share a key, which costs a few comparisons and changes no answer.
  std::uint64_t cell_key(Point point, int columns_on, int rows_on) const {
    auto cell = [&](double value, int on) {
      return static_cast<std::uint64_t>(to_count<std::int64_t>(std::floor(value / reach_))) +
             static_cast<std::uint64_t>(on);
    };
    return (cell(point.x, columns_on) << 32) + cell(point.y, rows_on);
  }

  bool search_grid(Point point) {
    if (grid_.empty()) {
      for (std::size_t i = 0; i < targets_.size(); ++i) grid_[cell_key(targets_[i], 0, 0)].push_back(i);
    }
    for (int column : {-1, 0, 1}) {
      for (int row : {-1, 0, 1}) {
        auto cell = grid_.find(cell_key(point, column, row));
        if (cell == grid_.end()) continue;
        if (std::ranges::any_of(cell->second, [&](std::size_t i) { return try_target(point, i); }))
          return true;
      }
    }
    return false;
  }

  std::span<const Point> targets_;
  double reach_;
  std::size_t last_ = 0;
  int full_searches_left_ = 32;  // together about as dear as the grid
  std::unordered_map<std::uint64_t, std::vector<std::size_t>> grid_;
};

/// Where a polynomial, lowest power first, changes its sign between 0 and 1, in rising order. Between two
/// such places of its derivative it does so at most once.
std::vector<double> sign_changes(std::span<const double> polynomial) {
  if (polynomial.size() < 2) return {};
  auto is_negative_at = [&](double t) {
    double value = 0;
    for (std::size_t power = polynomial.size(); power-- > 0;) value = value * t + polynomial[power];
    return value < 0;
  };
  std::vector<double> derivative;
  for (std::size_t power = 1; power < polynomial.size(); ++power) {
    derivative.push_back(static_cast<double>(power) * polynomial[power]);
  }
  std::vector<double> ends = sign_changes(derivative);
  ends.push_back(1);

  std::vector<double> changes;
  for (std::size_t i = 0; i < ends.size(); ++i) {
    double low = i == 0 ? 0 : ends[i - 1];
    double high = ends[i];
    bool starts_negative = is_negative_at(low);
    if (starts_negative == is_negative_at(high)) continue;
    while (high - low > 1e-9) {
      double middle = (low + high) / 2;
      (is_negative_at(middle) == starts_negative ? low : high) = middle;
    }
    changes.push_back(high);
  }
  return changes;
}

/// The nearest place is an end, or one where the way to the point is square to the curve.
double distance_to_cubic(Point point, const FitCubic& cubic) {
  const auto& [start, control1, control2, end] = cubic;
  std::array<Point, 4> offset = {start - point, 3 * (control1 - start), 3 * (start - 2 * control1 + control2),
                                 end - start + 3 * (control1 - control2)};
  std::array<double, 6> offset_dot_heading = {};
  for (std::size_t i = 0; i < 4; ++i) {
    for (std::size_t j = 1; j < 4; ++j) {
      offset_dot_heading[i + j - 1] += static_cast<double>(j) * dot(offset[i], offset[j]);
    }
  }
  double nearest = std::fmin(distance(point, start), distance(point, end));
  for (double t : sign_changes(offset_dot_heading))
    nearest = std::fmin(nearest, distance(point, cubic.at(t)));
  return nearest;
}

}  // namespace

bool all_points_near(std::span<const Point> points, std::span<const Point> targets, double reach) {
  if (!(reach > 0)) return false;
  NearbyTargets nearby(targets, reach);
  return std::ranges::all_of(points, [&](Point point) { return nearby.has_one_near(point); });
}

double max_nearest_distance(std::span<const Point> points, const FitCubic& cubic) {
  double largest = 0;
  for (Point point : points) largest = std::fmax(largest, distance_to_cubic(point, cubic));
  return largest;
}

}  // namespace purnel
