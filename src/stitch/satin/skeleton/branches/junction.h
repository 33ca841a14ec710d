#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/arc_length.h"
#include "stitch/satin/skeleton/grid/boundary.h"
#include "stitch/satin/skeleton/grid/skeleton.h"

// What does the skeleton look like from one joint? Everything is measured in the joint's radii, so that a
// bold letter is judged like a light one.

namespace purnel {

/// A segment as it leaves a joint.
struct Branch {
  SegmentEnd end;
  Polyline path;  // from the joint on
  double length = 0;
  Point near_direction;  // within the joint's disc, where thinning bends it
  Point tangent;         // as it leaves the disc
  Point far_direction;   // beyond the disc
  double clearance = 0;  // half its width beyond the disc

  Point at(double along) const { return polyline_point_at(path, std::fmin(along, length)); }

  /// From one place on it to another; the first is taken no farther than half way.
  Point direction_between(double from, double to) const {
    return unit(at(to) - at(std::fmin(from, length / 2)));
  }
};

struct Junction {
  std::size_t joint = 0;
  Point point;
  double radius = 0;  // `least_radius` at least
  std::vector<Branch> branches;

  /// How far away the outline may be and still be taken for the corner between two of the branches.
  double reach_of_corners() const { return 2 * radius + 2; }
};

Junction measure_junction(const Skeleton& skeleton, const Boundary& boundary, std::size_t joint,
                          std::span<const SegmentEnd> ends);

/// The indices of the branches in their order round the joint, each to the left of the one before.
std::vector<std::size_t> angular_order(const Junction& junction);

}  // namespace purnel
