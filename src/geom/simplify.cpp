/*
 * Thins lines and rings by marking the points to keep in an array beside them and then copying the
 * marked ones in order. A line keeps its two ends. A ring has none, so it is cut at its first
 * point and at the one farthest from that, and each half is marked as a line.
 */
#include "geom/simplify.h"

#include <cmath>
#include <vector>

namespace purnel {

namespace {

// Reads one mark for each point, so `keep` may be longer, as it is for a ring with its first point
// repeated.
template <class Points>
Polyline marked_points(const Points& points, std::span<const char> keep) {
  Polyline kept;
  for (std::size_t i = 0; i < points.size(); ++i) {
    if (keep[i]) kept.push_back(points[i]);
  }
  return kept;
}

}  // namespace

Shape simplify_rings(std::span<const Ring> rings, double tolerance) {
  Shape out;
  for (const Ring& ring : rings) {
    if (std::optional<Ring> simple = simplify_ring(ring, tolerance)) out.push_back(std::move(*simple));
  }
  return out;
}

std::optional<Ring> simplify_ring(const Ring& ring, double tolerance) {
  if (ring.size() < 8) return ring;
  std::size_t far = 1;
  for (std::size_t i = 2; i < ring.size(); ++i) {
    if (distance(ring[0], ring[i]) >= distance(ring[0], ring[far])) far = i;
  }

  Ring run = ring;
  run.push_back(ring[0]);
  std::vector<char> keep(run.size());
  keep[0] = keep[far] = 1;
  // Both halves include `far`. With 10 points and `far` at 4 they are entries 0 to 4 and 4 to 10,
  // entry 10 being point 0 again.
  douglas_peucker_marks(std::span(run).first(far + 1), tolerance, std::span(keep).first(far + 1));
  douglas_peucker_marks(std::span(run).subspan(far), tolerance, std::span(keep).subspan(far));

  Ring out = marked_points(ring, keep);
  // With only the two cuts left, the ring has shrunk to a line there and back.
  if (out.size() <= 2) return std::nullopt;
  return out;
}

Polyline simplify_polyline(std::span<const Point> points, double tolerance) {
  if (points.size() < 3) return {points.begin(), points.end()};
  std::vector<char> keep(points.size());
  keep.front() = keep.back() = 1;
  douglas_peucker_marks(points, tolerance, keep, 1e-9);
  return marked_points(points, keep);
}

void douglas_peucker_marks(std::span<const Point> run, double tolerance, std::span<char> keep,
                           double least_chord) {
  if (run.empty()) return;
  std::vector<std::pair<std::size_t, std::size_t>> stretches = {{0, run.size() - 1}};
  while (!stretches.empty()) {
    auto [start, end] = stretches.back();
    stretches.pop_back();
    Point chord = run[end] - run[start];
    double chord_length = length(chord);
    std::size_t farthest = start;
    double most = 0;
    for (std::size_t i = start + 1; i < end; ++i) {
      Point from_start = run[i] - run[start];
      // A chord of almost no length gives no direction to measure from, so the distance to its
      // start is used.
      double away =
          chord_length < least_chord ? length(from_start) : std::abs(cross(from_start, chord)) / chord_length;
      if (away > most) {
        most = away;
        farthest = i;
      }
    }
    // Without the first test a negative tolerance would push the same stretch again without end.
    if (farthest == start || !(most > tolerance)) continue;
    keep[farthest] = 1;
    stretches.push_back({start, farthest});
    stretches.push_back({farthest, end});
  }
}

}  // namespace purnel
