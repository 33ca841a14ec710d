#include "tracer/curves/sampling.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "geom/arc_length.h"
#include "tracer/curves/chains.h"

namespace purnel {
namespace {

constexpr std::size_t most_steps_on_line = 400'000;
constexpr std::size_t most_steps_on_cubic = 20'000;
constexpr std::size_t most_points_on_chain = 1'600'000;

/// The start of each of `steps` equal steps.
Resampled walk_in_steps(std::span<const Point> line, std::span<const double> along, std::size_t steps) {
  double total = along.back();
  Resampled result{{}, total / static_cast<double>(steps)};
  result.points.reserve(steps + 1);
  std::size_t edge_end = 1;
  for (std::size_t step = 0; step < steps; ++step) {
    double target = static_cast<double>(step) * total / static_cast<double>(steps);
    while (edge_end + 1 < along.size() && along[edge_end] < target) ++edge_end;
    Point from = line[edge_end - 1];
    Point to = line[edge_end < line.size() ? edge_end : 0];
    double edge_length = along[edge_end] - along[edge_end - 1];
    double share = edge_length > 0 ? (target - along[edge_end - 1]) / edge_length : 0;
    result.points.push_back(from + (to - from) * share);
  }
  return result;
}

}  // namespace

std::size_t Resampled::steps_in(double length) const {
  // 32 bits are more than any line has points, and leave room for sums of such counts.
  return to_count<std::uint32_t>(std::round(length / spacing));
}

std::optional<Resampled> resample_ring(std::span<const Point> ring, double spacing) {
  if (ring.size() < 3 || !(spacing > 0) || !is_finite(ring)) return std::nullopt;
  std::vector<double> along = arc_lengths(ring, true);
  if (!(along.back() > spacing)) return std::nullopt;
  std::size_t steps = to_count<std::size_t>(along.back() / spacing);
  return walk_in_steps(ring, along, std::clamp<std::size_t>(steps, 8, most_steps_on_line));
}

std::optional<Resampled> resample_at_equal_steps(std::span<const Point> line, double step) {
  if (line.size() < 2 || !(step > 0) || !is_finite(line)) return std::nullopt;
  std::vector<double> along = arc_lengths(line, false);
  if (!(along.back() > 0)) return std::nullopt;
  std::size_t steps = to_count<std::size_t>(std::round(along.back() / step));
  Resampled result = walk_in_steps(line, along, std::clamp<std::size_t>(steps, 1, most_steps_on_line));
  result.points.push_back(line.back());
  return result;
}

std::vector<Point> sample_cubics(std::span<const FitCubic> cubics, double step) {
  std::vector<std::size_t> steps;
  std::size_t count = 0;
  for (const FitCubic& cubic : cubics) {
    double control_length = distance(cubic.start, cubic.control1) + distance(cubic.control1, cubic.control2) +
                            distance(cubic.control2, cubic.end);
    steps.push_back(std::clamp<std::size_t>(to_count<std::size_t>(control_length / std::fmax(step, 0.001)), 8,
                                            most_steps_on_cubic));
    count += steps.back() + 1;
    if (count > most_points_on_chain) break;
  }
  std::vector<Point> points;
  points.reserve(count);  // often megabytes: growing would cost more than the points do
  for (std::size_t i = 0; i < steps.size(); ++i) {
    for (std::size_t j = 0; j <= steps[i]; ++j) {
      points.push_back(cubics[i].at(static_cast<double>(j) / static_cast<double>(steps[i])));
    }
  }
  return points;
}

}  // namespace purnel
