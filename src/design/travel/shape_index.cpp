/*
 * Tells whether a point lies in a shape or within a reach of its edges. `KeyedShape` first asks
 * its box, and only a point near that makes it build the index, once, even when several threads
 * ask together. Its key comes from the rings and the fill rule alone, so equal shapes can be known
 * again by it.
 */
#include "design/travel/shape_index.h"

#include <algorithm>

#include "base/hash.h"
#include "geom/box.h"
#include "params/fingerprint.h"

namespace purnel {

namespace {

double distance_to_edge(Point point, Point a, Point b) {
  Point side = b - a;
  double size = dot(side, side);
  // An edge without length counts as the point `a`; dividing by its size would give NaN.
  double t = size > 0 ? std::clamp(dot(point - a, side) / size, 0.0, 1.0) : 0;
  return distance(point, a + side * t);
}

}  // namespace

bool ShapeIndex::is_near(Point point, double reach) const {
  return inside_.contains(point) || edges_.any_near(point, reach, [&](EdgeGrid::Edge edge) {
    const Ring& ring = rings_[edge.line];
    // The last edge leads back to the ring's first point.
    std::size_t next = edge.edge + 1 < ring.size() ? edge.edge + 1 : 0;
    return distance_to_edge(point, ring[edge.edge], ring[next]) <= reach;
  });
}

KeyedShape::KeyedShape(std::span<const Ring> rings, FillRule rule)
    : shape{rings, rule}, box(box_around(rings)) {
  Fingerprint fingerprint;
  hash_shape_key(rings, rule, fingerprint);
  key = fingerprint.finish();
}

const ShapeIndex& KeyedShape::index() const {
  std::call_once(index_->once, [this] { index_->index.emplace(shape); });
  return *index_->index;
}

bool KeyedShape::is_near(Point point, double reach) const {
  Box near = grown(box, reach);
  bool in_box =
      point.x >= near.min.x && point.x <= near.max.x && point.y >= near.min.y && point.y <= near.max.y;
  return in_box && index().is_near(point, reach);
}

}  // namespace purnel
