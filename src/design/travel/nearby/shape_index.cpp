#include "design/travel/nearby/shape_index.h"

#include "base/budget.h"
#include "base/hash.h"
#include "geom/box.h"
#include "geom/segment.h"
#include "params/fingerprint.h"

namespace purnel {

bool ShapeIndex::is_near(Point point, double reach) const {
  return inside_.contains(point) || edges_.any_near(point, reach, [&](EdgeGrid::Edge edge) {
    const Ring& ring = rings_[edge.line];
    std::size_t next = edge.edge + 1 < ring.size() ? edge.edge + 1 : 0;
    return distance_to_segment(point, ring[edge.edge], ring[next]) <= reach;
  });
}

KeyedShape::KeyedShape(std::span<const Ring> rings, FillRule rule)
    : shape{rings, rule}, box(box_around(rings)) {
  // Pays for the index too: who will be the first to need it is a matter of luck.
  for (const Ring& ring : rings) spend(static_cast<double>(ring.size()) * steps_per_point);
  Fingerprint fingerprint;
  hash_shape_key(rings, rule, fingerprint);
  key = fingerprint.finish();
}

const ShapeIndex& KeyedShape::index() const {
  std::call_once(index_->once, [this] { index_->index.emplace(shape); });
  return *index_->index;
}

bool KeyedShape::is_near(Point point, double reach) const {
  return holds(grown(box, reach), point) && index().is_near(point, reach);
}

}  // namespace purnel
