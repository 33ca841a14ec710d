#pragma once

#include <algorithm>
#include <limits>
#include <span>

#include "geom/point.h"

namespace purnel {

// Boxes along the axes. One that holds nothing is turned inside out, its `min` beyond its `max`. What isn't
// a number doesn't count.

inline constexpr Box empty_box = {
    {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()},
    {-std::numeric_limits<double>::infinity(), -std::numeric_limits<double>::infinity()}};

/// The smallest box that holds all points, or both boxes, or all rings.
Box box_around(std::span<const Point> points);
Box box_around(const Box& a, const Box& b);
Box box_around(std::span<const Ring> rings);

inline bool is_empty(const Box& box) {
  return box.min.x > box.max.x;
}

/// Width and height of a box that isn't empty.
inline Point box_size(const Box& box) {
  return box.max - box.min;
}

/// Of a box that isn't empty.
inline double box_area(const Box& box) {
  return (box.max.x - box.min.x) * (box.max.y - box.min.y);
}

inline Box grown(const Box& box, double by) {
  return {box.min - Point{by, by}, box.max + Point{by, by}};
}

/// Whether the point lies in the box or on its border.
inline bool holds(const Box& box, Point point) {
  return point.x >= box.min.x && point.x <= box.max.x && point.y >= box.min.y && point.y <= box.max.y;
}

/// Whether two boxes have a point in common, if only on their borders.
inline bool overlap(const Box& a, const Box& b) {
  return a.min.x <= b.max.x && a.max.x >= b.min.x && a.min.y <= b.max.y && a.max.y >= b.min.y;
}

/// The shortest way from one box to the other; 0 when they overlap.
inline double box_gap(const Box& a, const Box& b) {
  return length({std::max({b.min.x - a.max.x, a.min.x - b.max.x, 0.0}),
                 std::max({b.min.y - a.max.y, a.min.y - b.max.y, 0.0})});
}

}  // namespace purnel
