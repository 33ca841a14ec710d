#include "stitch/satin/judging/widest_disc.h"

#include <cmath>
#include <numbers>
#include <queue>

#include "geom/box.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

namespace {

/// A square in which the disc's centre may lie.
struct Square {
  Point centre;
  double half_side = 0;
  double most_radius = 0;  // no disc that fits round a point of the square has more

  bool operator<(const Square& other) const { return most_radius < other.most_radius; }
};

}  // namespace

double widest_disc(std::span<const Ring> rings) {
  constexpr double near_enough = 0.05;
  constexpr int most_splits = 1000;  // all along a band of even width one square is as good as another
  Box box = box_around(rings);
  if (is_empty(box)) return 0;

  ShapeProbe shape(rings);
  std::priority_queue<Square> squares;
  double radius = 0;
  auto try_square = [&](Point centre, double half_side) {
    double depth = (shape.contains(centre) ? 1 : -1) * shape.distance_to_edge(centre);
    radius = std::fmax(radius, depth);
    squares.push({centre, half_side, depth + std::numbers::sqrt2 * half_side});
  };
  try_square((box.min + box.max) / 2, std::fmax(box_size(box).x, box_size(box).y) / 2);
  for (int split = 0; split < most_splits && squares.top().most_radius > radius + near_enough; ++split) {
    Square best = squares.top();
    squares.pop();
    double half_side = best.half_side / 2;
    for (Point way : {Point{-1, -1}, Point{1, -1}, Point{-1, 1}, Point{1, 1}})
      try_square(best.centre + half_side * way, half_side);
  }
  return 2 * radius;
}

}  // namespace purnel
