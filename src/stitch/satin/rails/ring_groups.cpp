#include "stitch/satin/rails/ring_groups.h"

#include <cstddef>

namespace purnel {

std::vector<Shape> group_rings_into_shapes(const Shape& rings) {
  return group_rings_into_shapes(rings, rings_around(rings));
}

std::vector<Shape> group_rings_into_shapes(const Shape& rings, const RingNesting& around) {
  auto is_outline = [&](std::size_t i) { return rings[i].size() >= 3 && around[i].size() % 2 == 0; };
  std::vector<Shape> shapes;
  std::vector<std::size_t> shape_of(rings.size());
  for (std::size_t i = 0; i < rings.size(); ++i) {
    if (!is_outline(i)) continue;
    shape_of[i] = shapes.size();
    shapes.push_back({rings[i]});
  }
  for (std::size_t i = 0; i < rings.size(); ++i) {
    for (std::size_t outer : around[i])
      if (is_outline(outer) && around[i].size() == around[outer].size() + 1)
        shapes[shape_of[outer]].push_back(rings[i]);
  }
  return shapes;
}

}  // namespace purnel
