#pragma once

#include <cstdint>
#include <vector>

#include "design/travel/route_grid.h"
#include "geom/shapes.h"
#include "geom/winding.h"

namespace purnel {

/// The area that one object's own stitches cover, made ready for questions about travel in it. That costs
/// as much as many stitches, but it can be done for all objects at once.
class OwnArea {
 public:
  /// With a `margin` above 0, thread counts as inside up to so far beyond the edge and a little more.
  OwnArea(FilledShape area, double margin);

  ShapeView shape() const { return {area_.rings, area_.rule}; }
  std::uint64_t key() const { return key_; }
  const WindingIndex& index() const { return index_; }

  /// 0.5 mm inside the edge. Each ring has its first point again at its end.
  const std::vector<Polyline>& outline() const { return outline_; }

 private:
  FilledShape area_;
  std::uint64_t key_;
  WindingIndex index_;
  std::vector<Polyline> outline_;
};

}  // namespace purnel
