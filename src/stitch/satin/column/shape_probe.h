#pragma once

#include <span>

#include "geom/segment_index.h"
#include "geom/winding.h"

namespace purnel {

/// The shape that a column is to fill, prepared for many questions about points. Read under the even-odd
/// rule.
///
/// A list of rings turns into one by itself; make it once where several questions are asked about one shape.
class ShapeProbe {
 public:
  ShapeProbe(std::span<const Ring> rings);
  ShapeProbe(const Shape& rings) : ShapeProbe(std::span<const Ring>(rings)) {}

  bool contains(Point point) const { return inside_.contains(point); }

  /// Of all rings, closing edges included.
  const SegmentIndex& edges() const { return edges_; }

  double distance_to_edge(Point point) const { return edges_.distance_to(point); }

 private:
  WindingIndex inside_;
  SegmentIndex edges_;
};

}  // namespace purnel
