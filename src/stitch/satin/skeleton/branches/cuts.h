#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "stitch/satin/skeleton/branches/chord_cut.h"
#include "stitch/satin/skeleton/branches/junction.h"

// The ways to cut one branch off the rest of the shape. No cut leaves the shape, and none is longer than the
// widest column.

namespace purnel {

/// The ends of a cut to be: `a` on the right of the branch as it leaves its joint, `b` on its left.
struct CutPair {
  BoundaryPoint a;
  BoundaryPoint b;
};

/// A cut, and the direction in which it was cast across the shape.
struct CastCut {
  ChordCut cut;
  Point direction;
};

/// The cut between two points, turned so that the rest of the branch's path lies on its left.
std::optional<ChordCut> make_cut(const Boundary& boundary, const BoundaryPoint& a, const BoundaryPoint& b,
                                 std::span<const Point> path);

/// Between the corners that a branch makes with its neighbours round the joint, or else square across it as
/// near to the joint as can be. A thin branch tries the square cut first.
std::optional<CutPair> junction_cut(const Boundary& boundary, const Junction& junction, const Branch& branch,
                                    const Branch& previous, const Branch& next);

/// Carries the side of a stroke, which ends in `start`, straight on across the branch with that path.
/// `direction` leads into the stroke. With `snap` the cut ends in an inner corner that it nearly meets.
std::optional<CastCut> opposite_cut(const Boundary& boundary, bool snap, const BoundaryPoint& start,
                                    Point direction, double half_width, std::span<const Point> path);

struct ArmCut {
  const Branch* arm;
  CastCut cast;
};

/// The cuts that let the stem of a fork run through between its two arms; fewer than two when one fails.
std::vector<ArmCut> arm_cuts(const Boundary& boundary, bool snap, const Junction& junction, std::size_t stem);

}  // namespace purnel
