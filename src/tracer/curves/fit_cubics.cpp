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

std::vector<double> chord_length_parameters(std::span<const Point> run) {
  std::vector<double> parameters(run.size());
  for (std::size_t i = 1; i < run.size(); ++i)
    parameters[i] = parameters[i - 1] + distance(run[i - 1], run[i]);
  if (double total = parameters.back(); total > 0) {
    for (double& parameter : parameters) parameter /= total;
  }
  return parameters;
}

FitCubic with_handles(std::span<const Point> run, EndTangents tangents, double first, double second) {
  return {run.front(), run.front() + tangents.start * first, run.back() + tangents.end * second, run.back()};
}

/// The two handle lengths that bring the cubic nearest to the points at their parameters.
FitCubic generate_cubic(std::span<const Point> run, std::span<const double> parameters,
                        EndTangents tangents) {
  // Sums of products of how far each handle moves the curve, and of the rest of the way to the point.
  double first_first = 0, first_second = 0, second_second = 0, first_rest = 0, second_rest = 0;
  for (std::size_t i = 0; i < run.size(); ++i) {
    double t = parameters[i], back = 1 - t;
    double weight1 = 3 * t * back * back, weight2 = 3 * t * t * back;
    Point by_first = tangents.start * weight1;
    Point by_second = tangents.end * weight2;
    Point rest = run[i] - (run.front() * (back * back * back + weight1) + run.back() * (weight2 + t * t * t));
    first_first += dot(by_first, by_first);
    first_second += dot(by_first, by_second);
    second_second += dot(by_second, by_second);
    first_rest += dot(by_first, rest);
    second_rest += dot(by_second, rest);
  }
  double determinant = first_first * second_second - first_second * first_second;
  double first = 0, second = 0;
  if (std::abs(determinant) > 1e-12) {
    first = (second_second * first_rest - first_second * second_rest) / determinant;
    second = (first_first * second_rest - first_second * first_rest) / determinant;
  }
  double chord = distance(run.front(), run.back());
  auto is_usable = [&](double handle) { return std::isfinite(handle) && handle > 1e-6 * chord; };
  if (!is_usable(first) || !is_usable(second)) first = second = chord / 3;
  return with_handles(run, tangents, first, second);
}

Attempt attempt_at(std::span<const Point> run, std::span<const double> parameters, EndTangents tangents) {
  Attempt attempt{generate_cubic(run, parameters, tangents)};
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

/// Moves each parameter one Newton step towards the place on the cubic that is nearest to its point.
void improve_parameters(std::span<const Point> run, const FitCubic& cubic, std::span<double> parameters) {
  Point leg1 = cubic.control1 - cubic.start;
  Point leg2 = cubic.control2 - cubic.control1;
  Point leg3 = cubic.end - cubic.control2;
  for (std::size_t i = 0; i < run.size(); ++i) {
    double t = parameters[i], back = 1 - t;
    Point off = cubic.at(t) - run[i];
    Point heading = leg1 * (3 * back * back) + leg2 * (6 * back * t) + leg3 * (3 * t * t);
    Point bend = (leg2 - leg1) * (6 * back) + (leg3 - leg2) * (6 * t);
    double slope = dot(heading, heading) + dot(off, bend);
    if (std::abs(slope) > 1e-12) parameters[i] = std::clamp(t - dot(off, heading) / slope, 0.0, 1.0);
  }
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
