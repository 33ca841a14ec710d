#include "geom/ring.h"

#include <cmath>
#include <limits>

#include "geom/polyline.h"

namespace purnel {

Box box_around(std::span<const Point> points) {
  constexpr double infinity = std::numeric_limits<double>::infinity();
  Box box{{infinity, infinity}, {-infinity, -infinity}};
  for (Point point : points) {
    // What isn't a number is neither smaller nor larger. `std::fmin` would be a call for every point.
    if (point.x < box.min.x) box.min.x = point.x;
    if (point.y < box.min.y) box.min.y = point.y;
    if (point.x > box.max.x) box.max.x = point.x;
    if (point.y > box.max.y) box.max.y = point.y;
  }
  return box;
}

Box box_around(const Box& a, const Box& b) {
  return {{std::fmin(a.min.x, b.min.x), std::fmin(a.min.y, b.min.y)},
          {std::fmax(a.max.x, b.max.x), std::fmax(a.max.y, b.max.y)}};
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

}  // namespace purnel
