#include "design/travel/near_shape.h"

#include <algorithm>

#include "geom/winding.h"

namespace purnel {

namespace {

double distance_to_edge(Point point, Point a, Point b) {
  Point side = b - a;
  double size = dot(side, side);
  double t = size > 0 ? std::clamp(dot(point - a, side) / size, 0.0, 1.0) : 0;
  return distance(point, a + side * t);
}

}  // namespace

bool is_near_shape(const ShapeView& shape, Point point, double reach) {
  if (shape_contains(shape.rings, shape.rule, point)) return true;
  for (const Ring& ring : shape.rings) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      if (distance_to_edge(point, ring[i], ring[i + 1 < ring.size() ? i + 1 : 0]) <= reach) return true;
    }
  }
  return false;
}

}  // namespace purnel
