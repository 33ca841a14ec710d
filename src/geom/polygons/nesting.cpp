#include "geom/polygons/nesting.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/numbers.h"
#include "geom/box.h"
#include "geom/ring.h"
#include "geom/winding.h"

namespace purnel {

namespace {

using Indexes = std::vector<std::size_t>;

template <class Place>
Indexes sorted_by(Indexes indexes, Place&& place) {
  std::stable_sort(indexes.begin(), indexes.end(),
                   [&place](std::size_t a, std::size_t b) { return total_less(place(a), place(b)); });
  return indexes;
}

/// A point of a ring's outline may lie on the outline of another. This one lies in the first stretch of its
/// inside at about half its height.
Point point_inside(const Ring& ring, const Box& box) {
  constexpr double off_the_middle = 0.4871;  // where corners and level edges seldom are
  double y = box.min.y + off_the_middle * (box.max.y - box.min.y);
  std::vector<double> crossings;
  Point from = ring.back();
  for (Point to : ring) {
    if ((from.y <= y) != (to.y <= y))
      crossings.push_back(from.x + (y - from.y) / (to.y - from.y) * (to.x - from.x));
    from = to;
  }
  if (crossings.size() < 2) return ring.front();
  std::partial_sort(crossings.begin(), crossings.begin() + 2, crossings.end(), total_less);
  return {(crossings[0] + crossings[1]) / 2, y};
}

}  // namespace

RingNesting rings_around(const Shape& rings) {
  std::vector<Box> boxes;
  std::vector<Point> probes(rings.size());
  Indexes real;
  for (std::size_t i = 0; i < rings.size(); ++i) {
    boxes.push_back(box_around(rings[i]));
    if (rings[i].size() < 3) continue;
    real.push_back(i);
    probes[i] = point_inside(rings[i], boxes[i]);
  }
  auto fits_into = [&](std::size_t inner, std::size_t outer) {
    if (boxes[inner] != boxes[outer])
      return holds(boxes[outer], boxes[inner].min) && holds(boxes[outer], boxes[inner].max);
    return std::pair(std::abs(signed_area(rings[inner])), outer) <
           std::pair(std::abs(signed_area(rings[outer])), inner);
  };
  Indexes from_left = sorted_by(real, [&](std::size_t i) { return boxes[i].min.x; });

  // A sweep from left to right meets only the rings that reach over the current place.
  RingNesting around(rings.size());
  Indexes open;
  auto next = from_left.begin();
  for (std::size_t i : sorted_by(real, [&](std::size_t i) { return probes[i].x; })) {
    while (next != from_left.end() && boxes[*next].min.x <= probes[i].x) open.push_back(*next++);
    std::erase_if(open, [&](std::size_t k) { return boxes[k].max.x < probes[i].x; });
    std::copy_if(open.begin(), open.end(), std::back_inserter(around[i]), [&](std::size_t k) {
      return k != i && fits_into(i, k) && winding_number(rings[k], probes[i]) != 0;
    });
    std::sort(around[i].begin(), around[i].end());
  }
  return around;
}

}  // namespace purnel
