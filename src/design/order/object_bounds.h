#pragma once

#include <span>

#include "document/design_object.h"

namespace purnel {

/// How far an object's stitches reach beyond its path (0.1 mm).
double object_reach(const DesignObject& object);

/// The box in which an object's stitches can fall; turned inside out (`min` above `max`) for an object
/// without points.
Box object_bounds(const DesignObject& object);

inline bool is_empty(const Box& box) {
  return box.min.x > box.max.x;
}

inline Box grown(const Box& box, double by) {
  return {box.min - Point{by, by}, box.max + Point{by, by}};
}

/// Whether two boxes have a point in common, if only on their edges.
inline bool overlap(const Box& a, const Box& b) {
  return a.min.x <= b.max.x && a.max.x >= b.min.x && a.min.y <= b.max.y && a.max.y >= b.min.y;
}

/// Around all points; what isn't a number doesn't count.
Box box_around(std::span<const Ring> rings);

}  // namespace purnel
