#pragma once

#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/skeleton/overlap/prepared_piece.h"

// How wide is a stroke along its centre line, and where can that measure be trusted?

namespace purnel {

/// From a point of the centre line to both sides. Infinite where there is no outline within 8 mm.
struct HalfWidths {
  double left = 0;
  double right = 0;

  double width() const { return left + right; }

  /// Whether the point lies in the middle between two sides of the shape.
  bool is_centred() const { return std::isfinite(width()) && std::abs(left - right) <= 0.2 * width() + 1; }
};

/// A rung to be.
struct ColumnSample {
  Point point;
  Point normal;  // towards `sides.left`
  HalfWidths sides;
  bool good = false;     // both its sides are the stroke's own
  bool kept = false;     // and so are those of all samples within its half-width
  bool carried = false;  // made up, at an end that no other column covers
};

struct ColumnSamples {
  std::vector<ColumnSample> list;
  double spacing = 0;  // 0.2 mm at most
};

HalfWidths measure_sides(const Boundary& boundary, Point point, Point normal);

/// None when the line stands still somewhere, or when no sample is kept.
std::optional<ColumnSamples> sample_piece(const PreparedCentreline& piece, std::span<const JointDisc> discs,
                                          const Boundary& boundary);

}  // namespace purnel
