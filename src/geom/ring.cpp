#include "geom/ring.h"

#include <algorithm>
#include <limits>

#include "geom/polyline.h"

namespace purnel {

Box box_around(std::span<const Point> points) {
  constexpr double infinity = std::numeric_limits<double>::infinity();
  Box box{{infinity, infinity}, {-infinity, -infinity}};
  for (Point point : points) {
    box.min = {std::fmin(box.min.x, point.x), std::fmin(box.min.y, point.y)};
    box.max = {std::fmax(box.max.x, point.x), std::fmax(box.max.y, point.y)};
  }
  return box;
}

double signed_area(std::span<const Point> ring) {
  if (ring.empty()) return 0;
  double sum = 0;
  for (std::size_t i = 1; i < ring.size(); ++i) sum += cross(ring[i - 1], ring[i]);
  return (sum + cross(ring.back(), ring.front())) / 2;
}

double ring_length(std::span<const Point> ring) {
  return ring.empty() ? 0 : polyline_length(ring) + distance(ring.back(), ring.front());
}

double distance_to_segment(Point point, Point a, Point b) {
  Point along = b - a;
  double size = dot(along, along);
  double t = size > 0 ? std::clamp(dot(point - a, along) / size, 0.0, 1.0) : 0;
  return distance(point, a + t * along);
}

double distance_to_ring(std::span<const Point> ring, Point point) {
  double nearest = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Point next = ring[i + 1 == ring.size() ? 0 : i + 1];
    nearest = std::fmin(nearest, distance_to_segment(point, ring[i], next));
  }
  return nearest;
}

}  // namespace purnel
