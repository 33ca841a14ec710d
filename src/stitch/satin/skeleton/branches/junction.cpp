/*
 * Turns the segment ends that meet at one joint into branches, laid out from the joint outwards
 * and sampled at multiples of its radius, and sorts them round it.
 */
#include "stitch/satin/skeleton/branches/junction.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/numbers.h"
#include "geom/polyline.h"

namespace purnel {

Junction measure_junction(const Skeleton& skeleton, const Boundary& boundary, std::size_t joint,
                          std::span<const SegmentEnd> ends) {
  Point point = skeleton.joints[joint].point;
  double radius = std::fmax(skeleton.joints[joint].radius, least_radius);
  std::vector<Branch> branches;
  for (SegmentEnd end : ends) {
    const Polyline& points = skeleton.segments[end.segment].points;
    Branch& branch = branches.emplace_back();
    branch.end = end;
    branch.path = end.end == 0 ? points : reversed_polyline(points);
    branch.length = polyline_length(branch.path);
    branch.near_direction = unit(branch.at(radius) - point);
    branch.tangent = branch.direction_between(0.5 * radius, 1.5 * radius);
    branch.far_direction = branch.direction_between(radius, 3 * radius);
    // On a branch shorter than two radii this is taken at its far end: with radius 4 and length 6,
    // at 6 and not at 8.
    branch.clearance = distance_to_boundary(branch.at(2 * radius), boundary);
  }
  return {joint, point, radius, std::move(branches)};
}

std::vector<std::size_t> angular_order(const Junction& junction) {
  std::vector<std::size_t> order(junction.branches.size());
  std::iota(order.begin(), order.end(), 0);
  // The angles run from -π to π, so the order is a circle cut open there, and a caller has to wrap
  // round from the last to the first.
  std::ranges::stable_sort(order, total_less, [&](std::size_t i) {
    Point direction = junction.branches[i].near_direction;
    return std::atan2(direction.y, direction.x);
  });
  return order;
}

}  // namespace purnel
