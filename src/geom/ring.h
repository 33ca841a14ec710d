#pragma once

#include <span>

#include "geom/point.h"

namespace purnel {

/// The smallest box that holds all points; empty (its `min` beyond its `max`) without any.
Box box_around(std::span<const Point> points);

/// The smallest box that holds both; an empty one adds nothing.
Box box_around(const Box& a, const Box& b);

/// Whether the point lies in the box or on its border.
inline bool holds(const Box& box, Point point) {
  return point.x >= box.min.x && point.x <= box.max.x && point.y >= box.min.y && point.y <= box.max.y;
}

/// Positive when the ring runs clockwise on the screen, where y grows downwards.
double signed_area(std::span<const Point> ring);

/// Its closing edge included.
double ring_length(std::span<const Point> ring);

}  // namespace purnel
