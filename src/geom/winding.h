#pragma once

#include <algorithm>
#include <span>

#include "geom/bands.h"
#include "geom/box.h"
#include "geom/point.h"

namespace purnel {

/// Whether a place with this winding number belongs to the shape.
inline bool is_inside(int winding, FillRule rule) {
  return rule == FillRule::EvenOdd ? winding % 2 != 0 : winding != 0;
}

/// How often the ring runs round the point, by the one crossing rule of the program: a point on a lower
/// edge is inside, one on an upper edge is not, so that two shapes with a common edge never share a point.
int winding_number(const Ring& ring, Point point);

/// Whether the shape holds the point, looking at every edge. For many questions: `WindingIndex`.
bool shape_contains(std::span<const Ring> rings, FillRule rule, Point point);

/// Whether the inside of a straight segment stays in the shape, sampled every `step`. The ends
/// themselves are never tested.
bool segment_inside_shape(std::span<const Ring> rings, FillRule rule, Point a, Point b, double step);

/// Answers many "is this point inside?" questions about one shape, as `shape_contains` would.
///
/// Edges are filed in horizontal bands, so a question looks at one band only. Built once, then only
/// read, from any number of threads.
class WindingIndex {
 public:
  WindingIndex() = default;
  WindingIndex(std::span<const Ring> rings, FillRule rule);

  bool contains(Point point) const;

  /// How many edges that question looks at.
  std::size_t edges_near(Point point) const { return bands_.at(point.y).size(); }

 private:
  struct Edge {
    Point from;
    Point to;
    double low() const { return std::min(from.y, to.y); }
    double high() const { return std::max(from.y, to.y); }
  };

  Box box_ = empty_box;
  FillRule rule_ = FillRule::NonZero;
  Bands<Edge> bands_;
};

}  // namespace purnel
