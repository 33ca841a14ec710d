/*
 * Sorts rings into shapes by how many others they lie in. An even depth opens a shape, and rings
 * one level deeper inside it become its holes, so an island in a hole is a shape again.
 */
#include "stitch/satin/ring_groups.h"

#include <cstddef>

#include "geom/ring.h"
#include "geom/winding.h"

namespace purnel {

std::vector<Shape> group_rings_into_shapes(const Shape& rings) {
  std::vector<Box> boxes;
  for (const Ring& ring : rings) boxes.push_back(box_around(ring));
  auto lies_in = [&](std::size_t inner, std::size_t outer) {
    Point first = rings[inner].front();
    return inner != outer && holds(boxes[outer], first) && winding_number(rings[outer], first) != 0;
  };

  std::vector<std::size_t> depth(rings.size());
  for (std::size_t i = 0; i < rings.size(); ++i) {
    // Rings too short to enclose anything keep depth 0, so they can't become holes either.
    if (rings[i].size() < 3) continue;
    for (std::size_t k = 0; k < rings.size(); ++k) depth[i] += lies_in(i, k);
  }

  std::vector<Shape> shapes;
  for (std::size_t i = 0; i < rings.size(); ++i) {
    if (rings[i].size() < 3 || depth[i] % 2 != 0) continue;
    Shape& shape = shapes.emplace_back(Shape{rings[i]});
    for (std::size_t k = 0; k < rings.size(); ++k)
      if (depth[k] == depth[i] + 1 && lies_in(k, i)) shape.push_back(rings[k]);
  }
  return shapes;
}

}  // namespace purnel
