#pragma once

#include <optional>
#include <span>

#include "stitch/satin/skeleton/branches/branch_centrelines.h"

namespace purnel {

/// Where a piece that was carried straight on has entered the column that it ends in.
struct StraightEnd {
  Point point;
  Point outward;
};

/// A piece of a centre line as a pen would have drawn it: not drawn aside by the junctions that it passes or
/// ends in, running on to the outline, and smooth, with a point about every 0.1 mm.
struct PreparedCentreline {
  Polyline points;
  double length = 0;  // 0.4 mm at least
  bool closed = false;
  std::optional<StraightEnd> straight_start;
  std::optional<StraightEnd> straight_end;
};

/// None for a piece that is too short.
std::optional<PreparedCentreline> prepare_piece(const Boundary& boundary, std::span<const ChordCut> cuts,
                                                const BranchCentreline& piece);

/// Whether a result of `unit` is a direction, and not the zero that stands for none.
inline bool is_direction(Point direction) {
  return length(direction) > 0.5;
}

/// Whether the point is so near to a joint that the line's course and the shape's width there are the
/// joint's.
inline bool is_in_disc(Point point, const JointDisc& disc) {
  return distance(point, disc.centre) < 1.3 * std::fmax(disc.radius, 1);
}

/// Whether a piece ends at the outline, and not in another column.
inline bool is_free_end(const EndLink& end) {
  return end.kind == EndLink::Kind::Tip || end.kind == EndLink::Kind::Flat;
}

}  // namespace purnel
