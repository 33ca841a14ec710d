#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

// Where is the middle of a narrow shape? Its skeleton says so, as a graph of centre lines that is found by
// thinning a raster of the shape.

namespace purnel {

/// Whatever is measured in radii or half-widths takes them as this at least, so that it doesn't shrink to
/// nothing.
inline constexpr double least_radius = 0.5;

/// A place where the skeleton ends, forks or turns sharply.
struct SkeletonJoint {
  Point point;
  double radius = 0;    // the distance from the outline: half the shape's width here
  bool corner = false;  // a sharp turn between two segments
  bool alive = true;
};

/// The centre line from one joint to another, or back to the same.
struct SkeletonSegment {
  Polyline points;
  std::size_t joint_a = 0;
  std::size_t joint_b = 0;
  bool alive = true;

  /// End 0 is at the first point, end 1 at the last.
  std::size_t joint_at(std::size_t end) const { return end == 0 ? joint_a : joint_b; }
};

/// One end of one segment.
struct SegmentEnd {
  std::size_t segment = 0;
  std::size_t end = 0;
};

/// Joints and segments that were removed stay in their lists, so that indices last: readers skip what isn't
/// `alive`.
struct Skeleton {
  /// The outline, with a positive `signed_area`, then the holes, with a negative one. Everything that is made
  /// of the skeleton refers to these rings and not to the caller's.
  Shape rings;
  std::vector<SkeletonJoint> joints;
  std::vector<SkeletonSegment> segments;
};

/// The skeleton of one outline and its holes, the outline first. None for a shape that is over 8 mm wide on
/// average, for one whose skeleton is a bare loop, and for one too large or too ragged for the raster.
std::optional<Skeleton> build_skeleton(std::span<const Ring> rings);

/// The ends of living segments at a joint, in the order of the list; a loop has both its ends there.
std::vector<SegmentEnd> segments_at_joint(std::span<const SkeletonSegment> segments, std::size_t joint);

}  // namespace purnel
