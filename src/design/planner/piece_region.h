#pragma once

#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/column/shape_probe.h"

namespace purnel {

/// Tells what lies within a hop of one piece. Borrows its outline.
class PieceRegion {
 public:
  PieceRegion(const Shape& outline, double hop);

  /// 0 inside; none for a point that is more than a hop away.
  std::optional<double> distance_to(Point point) const;

  /// Whether a vertex of either outline is within `gap` of the other piece. Never beyond a hop.
  bool comes_within(double gap, const PieceRegion& other) const;

 private:
  bool has_vertex_within(double gap, const PieceRegion& other) const;

  const Shape* outline_;
  double hop_;
  Box reach_;
  ShapeProbe shape_;
};

std::vector<PieceRegion> piece_regions_of(std::span<const Shape> outlines, double hop);

}  // namespace purnel
