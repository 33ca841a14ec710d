/*
 * Finds the rings around each ring by sweeping over their first points from left to right. Rings
 * enter the open list at the left side of their box and leave it past the right side, so the
 * winding test runs on few candidates.
 */
#include "geom/nesting.h"

#include <algorithm>

#include "base/numbers.h"
#include "geom/box.h"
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

}  // namespace

std::vector<Indexes> rings_around(const Shape& rings) {
  std::vector<Box> boxes;
  Indexes real;
  for (std::size_t i = 0; i < rings.size(); ++i) {
    boxes.push_back(box_around(rings[i]));
    if (rings[i].size() >= 3) real.push_back(i);
  }
  Indexes from_left = sorted_by(real, [&](std::size_t i) { return boxes[i].min.x; });

  // A sweep from left to right meets only the rings that reach over the current place.
  std::vector<Indexes> around(rings.size());
  Indexes open;
  auto next = from_left.begin();
  for (std::size_t i : sorted_by(real, [&](std::size_t i) { return rings[i].front().x; })) {
    Point first = rings[i].front();
    while (next != from_left.end() && boxes[*next].min.x <= first.x) open.push_back(*next++);
    // Dropping a ring is final, because the first points come in rising x and none can fall back
    // into its box.
    std::erase_if(open, [&](std::size_t k) { return boxes[k].max.x < first.x; });
    std::copy_if(open.begin(), open.end(), std::back_inserter(around[i]), [&](std::size_t k) {
      // The ring itself is usually open too, and the cheap box test spares most winding counts.
      return k != i && holds(boxes[k], first) && winding_number(rings[k], first) != 0;
    });
    std::sort(around[i].begin(), around[i].end());
  }
  return around;
}

}  // namespace purnel
