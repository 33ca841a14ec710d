#include "tracer/curves/fit_cubics.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "tracer/curves/nearness.h"

namespace purnel {
namespace {

constexpr int newton_rounds = 4;
/// Better parameters don't save a cubic that misses by more than this many tolerances.
constexpr double hopeless_miss = 6;
/// From this depth on runs are halved, which bounds the recursion whatever the points are.
constexpr std::size_t halving_depth = 14;
/// A run this long can be split so that both parts have a point between their ends.
constexpr std::size_t long_run = 6;

/// A cubic and the point of the run that it misses most.
struct Attempt {
  FitCubic cubic;
  double miss = 0;
  std::size_t worst = 0;
};

Attempt attempt_at(std::span<const Point> run, std::span<const double> parameters, EndTangents tangents) {
  Attempt attempt{least_squares_cubic(run, parameters, tangents)};
  double largest_square = 0;
  for (std::size_t i = 0; i < run.size(); ++i) {
    Point off = attempt.cubic.at(parameters[i]) - run[i];
    if (dot(off, off) > largest_square) {
      largest_square = dot(off, off);
      attempt.worst = i;
    }
  }
  attempt.miss = std::sqrt(largest_square);
  return attempt;
}

Attempt best_single_cubic(std::span<const Point> run, EndTangents tangents, double tolerance) {
  std::vector<double> parameters = chord_length_parameters(run);
  Attempt attempt = attempt_at(run, parameters, tangents);
  for (int round = 0; round < newton_rounds; ++round) {
    if (attempt.miss < tolerance || attempt.miss > hopeless_miss * tolerance) break;
    improve_parameters(run, attempt.cubic, parameters);
    attempt = attempt_at(run, parameters, tangents);
  }
  return attempt;
}

/// None when the attempt is good enough.
std::optional<std::size_t> split_point(std::span<const Point> run, const Attempt& attempt, double tolerance,
                                       std::size_t depth) {
  std::size_t count = run.size();
  if (attempt.miss < tolerance || count < 3) return std::nullopt;
  if (count >= long_run && depth < halving_depth) return std::clamp<std::size_t>(attempt.worst, 2, count - 3);
  // Nearest places are dear, and the worst point alone nearly always decides.
  if (max_nearest_distance(run.subspan(attempt.worst, 1), attempt.cubic) <= tolerance &&
      max_nearest_distance(run, attempt.cubic) <= tolerance) {
    return std::nullopt;
  }
  return count >= long_run ? count / 2 : std::clamp<std::size_t>(attempt.worst, 1, count - 2);
}

Point direction_or(Point way, Point otherwise) {
  return length(way) > 1e-12 ? unit(way) : otherwise;
}

}  // namespace

EndTangents tangents_over(std::span<const Point> run, std::size_t reach) {
  std::size_t last = run.size() - 1;
  reach = std::min(reach, last);
  return {direction_or(run[reach] - run[0], {1, 0}), direction_or(run[last - reach] - run[last], {1, 0})};
}

void fit_cubics(std::span<const Point> run, EndTangents tangents, double tolerance, CubicChain& chain,
                std::size_t depth) {
  if (run.empty()) return;
  if (run.size() == 2) {
    double third = distance(run[0], run[1]) / 3;
    chain.push_back(with_handles(run, tangents, third, third));
    return;
  }
  Attempt attempt = best_single_cubic(run, tangents, tolerance);
  std::optional<std::size_t> split = split_point(run, attempt, tolerance, depth);
  if (!split) {
    chain.push_back(attempt.cubic);
    return;
  }
  Point backwards = direction_or(run[*split - 1] - run[*split + 1], tangents.start);
  fit_cubics(run.first(*split + 1), {tangents.start, backwards}, tolerance, chain, depth + 1);
  fit_cubics(run.subspan(*split), {-backwards, tangents.end}, tolerance, chain, depth + 1);
}

}  // namespace purnel
