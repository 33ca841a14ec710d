#include "geom/box.h"

#include <cmath>

namespace purnel {

Box box_around(std::span<const Point> points) {
  Box box = empty_box;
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

Box box_around(std::span<const Ring> rings) {
  Box box = empty_box;
  for (const Ring& ring : rings) box = box_around(box, box_around(ring));
  return box;
}

}  // namespace purnel
