#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "geom/point.h"

namespace purnel {

/// A shape wherever it lies: moved so that its first point is the origin, and rounded to 1/10,000 of a unit.
/// The way in which a shape is cut hangs on the last bit, so only this makes its copies sewn alike.
struct MovedShape {
  Shape rings;
  Point origin;  // where the first point was
};

/// None for a shape without a first point.
std::optional<MovedShape> move_to_origin(const Shape& rings);

/// The fingerprint of the moved rings and of what is to be made of them.
std::uint64_t point_set_key(const MovedShape& shape, std::uint8_t method);

/// Brings what was made of a moved shape back to the place of the original.
class WayBack {
 public:
  WayBack(const Shape& original, const MovedShape& moved);

  /// A point of the moved rings becomes exactly what it was.
  Point operator()(Point moved) const;

 private:
  struct Less {
    bool operator()(Point a, Point b) const { return a.x != b.x ? a.x < b.x : a.y < b.y; }
  };
  Point origin_;
  std::map<Point, Point, Less> originals_;
};

}  // namespace purnel
