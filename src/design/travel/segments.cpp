/*
 * Splits lines into straight stretches, divides straight travel into stitches and thins lines
 * whose points lie too close together. thin_to_min_stitch changes its line in place and falls back
 * on a tack when the line never gets a full stitch away from its start.
 */
#include "design/travel/segments.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

/// The point after the first that lies farthest from it; a later one wins a tie.
Point farthest_from_first(const Polyline& points) {
  Point farthest = points[1];
  for (std::size_t i = 2; i < points.size(); ++i) {
    double here = distance(points[0], points[i]);
    if (!total_less(here, distance(points[0], farthest))) farthest = points[i];
  }
  return farthest;
}

/// A stitch a hair longer than the minimum, sewn forward, back and forward again.
Polyline tack(Point a, Point b, double min_stitch) {
  // With a minimum of 5 the points lie 5.02 apart, whatever the distance from a to b. The two must
  // differ, or there is no direction to sew in.
  Point centre = a + (b - a) / 2;
  Point half = unit(b - a) * (min_stitch / 2 + 0.01);
  return {centre - half, centre + half, centre - half, centre + half};
}

}  // namespace

std::size_t end_of_straight(std::span<const Point> points, std::size_t start) {
  std::size_t end = start + 1;
  Point direction = points[end] - points[start];
  for (; end + 1 < points.size(); ++end) {
    Point step = points[end + 1] - points[end];
    // Steps are compared with the first one, not the previous, so a slow bend can't add up
    // unnoticed. A step back or of no length ends the stretch.
    double along = dot(direction, step);
    if (!(along > 0 && std::abs(cross(direction, step)) <= 1e-6 * along)) break;
  }
  return end;
}

std::vector<Segment> straight_segments(std::span<const Point> points) {
  std::vector<Segment> segments;
  for (std::size_t start = 0, end = 0; start + 1 < points.size(); start = end) {
    end = end_of_straight(points, start);
    segments.push_back({points[start], points[end]});
  }
  return segments;
}

Polyline straight_split(Point from, Point to) {
  Polyline points;
  // A distance of 70 gives 3 steps and points at one and two thirds; 30 or less gives no points.
  double steps = std::ceil(distance(from, to) / longest_travel_stitch);
  for (double step = 1; step < steps; ++step) points.push_back(from + (to - from) * (step / steps));
  return points;
}

bool thin_to_min_stitch(Polyline& points, double min_stitch) {
  if (points.size() >= 3 && distance(points.front(), points.back()) < min_stitch) {
    // This must be picked before thinning, which may leave just one point of a line that returns
    // to its start.
    Point farthest = farthest_from_first(points);
    drop_close_points(points, min_stitch);
    if (points.size() == 1 && distance(points[0], farthest) >= 1) points.push_back(farthest);
  } else {
    drop_close_points(points, min_stitch);
  }
  if (points.size() < 2) return !points.empty();

  Point first = points[0];
  auto reach = [first](Point p) { return distance(first, p); };
  if (std::any_of(points.begin(), points.end(), [&](Point p) { return reach(p) >= min_stitch; })) return true;

  const Point* target = nullptr;
  for (const Point& point : points) {
    if (reach(point) >= 1 && (!target || reach(point) >= reach(*target))) target = &point;
  }
  if (!target) return false;
  // The target points into the line being replaced, but tack takes copies and finishes before the
  // assignment.
  points = tack(first, *target, min_stitch);
  return true;
}

}  // namespace purnel
