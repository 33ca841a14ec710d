/*
 * Thins points to the corners that matter and joins them with straight cubics. A stretch is split
 * at its farthest point from the chord until the rest lie within the tolerance. A ring has no ends
 * to draw a chord between, so it is first cut in two at the point farthest from its start.
 */
#include "tracer/curves/polygons.h"

#include <utility>
#include <vector>

#include "base/numbers.h"
#include "geom/segment.h"

namespace purnel {
namespace {

/// Marks the points to keep between `first` and `last`; `last` may be one past the end, for a ring's first
/// point. Unlike `douglas_peucker_marks` it measures to the chord, not to its line, so spikes along it stay.
void douglas_peucker_range(std::span<const Point> points, std::size_t first, std::size_t last,
                           double tolerance, std::span<char> keep) {
  // A list of open ranges replaces recursion, so a long line can't exhaust the call stack. The
  // order in which they are handled doesn't change which points are kept.
  std::vector<std::pair<std::size_t, std::size_t>> ranges = {{first, last}};
  while (!ranges.empty()) {
    auto [from, to] = ranges.back();
    ranges.pop_back();
    if (from + 1 >= to) continue;
    // For a ring's second half `to` may equal the size, which wraps to point 0.
    Point chord_end = points[to % points.size()];
    std::size_t farthest = from + 1;
    double most = 0;
    for (std::size_t i = from + 1; i < to; ++i) {
      if (double away = distance_to_segment(points[i], points[from], chord_end); away > most) {
        most = away;
        farthest = i;
      }
    }
    // A point at exactly the tolerance is dropped. With tolerance 0 only points on the chord go,
    // repeated ones among them.
    if (!(tolerance < most)) continue;
    keep[farthest] = 1;
    ranges.push_back({from, farthest});
    ranges.push_back({farthest, to});
  }
}

Polyline kept_points(std::span<const Point> points, std::span<const char> keep) {
  Polyline kept;
  for (std::size_t i = 0; i < points.size(); ++i) {
    if (keep[i]) kept.push_back(points[i]);
  }
  return kept;
}

FitCubic side(Point from, Point to) {
  return {from, from, to, to};
}

}  // namespace

CubicChain fit_polygon(std::span<const Point> ring, double tolerance) {
  if (ring.empty()) return {};
  auto squared_distance = [&](std::size_t i) { return dot(ring[i] - ring[0], ring[i] - ring[0]); };
  std::size_t opposite = 0;
  for (std::size_t i = 1; i < ring.size(); ++i) {
    // Taking point 1 unconditionally keeps the opposite point apart from the first even if all
    // coincide. Of equally distant points the last wins.
    if (i == 1 || !total_less(squared_distance(i), squared_distance(opposite))) opposite = i;
  }
  std::vector<char> keep(ring.size());
  keep[0] = keep[opposite] = 1;
  // With (0, 0), (1, 0), (2, 0), (2, 2), (0, 2) and tolerance 0.5 the opposite point is (2, 2).
  // The first half keeps (2, 0), 1.41 from the chord, then drops (1, 0), which lies on the new
  // chord. The second half keeps (0, 2), which makes four sides.
  douglas_peucker_range(ring, 0, opposite, tolerance, keep);
  douglas_peucker_range(ring, opposite, ring.size(), tolerance, keep);

  Ring corners = kept_points(ring, keep);
  CubicChain chain;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    // The last corner joins back to the first; a ring of one point gives one side of no length.
    chain.push_back(side(corners[i], corners[(i + 1) % corners.size()]));
  }
  return chain;
}

CubicChain fit_open_polygon(std::span<const Point> line, double tolerance) {
  std::vector<char> keep(line.size());
  // With a single point both marks fall on it, and the result has no sides.
  keep.front() = keep.back() = 1;
  douglas_peucker_range(line, 0, line.size() - 1, tolerance, keep);
  return sides_through(kept_points(line, keep));
}

CubicChain sides_through(std::span<const Point> line) {
  CubicChain chain;
  for (std::size_t i = 1; i < line.size(); ++i) {
    if (line[i - 1] != line[i]) chain.push_back(side(line[i - 1], line[i]));
  }
  return chain;
}

}  // namespace purnel
