/*
 * Answers where a rail is at an arc length and where rays meet it. The length table and the
 * segment index are built from the same rail, so a segment's number also finds its starting length
 * in the table.
 */
#include "stitch/satin/column/rail_probe.h"

#include <cmath>
#include <limits>

#include "geom/angles.h"
#include "geom/polyline.h"

namespace purnel {

RailProbe::RailProbe(const Polyline& rail, bool closed) : table_(rail_table(rail)), closed_(closed) {
  segments_.add_line(rail);
}

Point RailProbe::at(double s) const {
  return point_at_length(table_, closed_ ? within_turn(s, length()) : s);
}

std::optional<RailProbe::Hit> RailProbe::cast(Point from, Point direction) const {
  Hit nearest{0, std::numeric_limits<double>::infinity(), direction};
  segments_.near_ray(from, direction, nearest.distance, [&](std::size_t i) {
    Point start = segments_[i].from, along = segments_[i].to - start;
    double den = cross(direction, along);
    // Nearly parallel segments are skipped, as `den` is divided by below.
    if (!(std::abs(den) > 1e-12)) return;
    // `t` is the distance along the ray, given its unit direction, and `u` the fraction of the
    // segment. Halfway along a segment 4 long that starts at 10, `along` is 12.
    double t = cross(start - from, along) / den, u = cross(start - from, direction) / den;
    if (t > 1e-6 && u >= 0 && u <= 1 && t < nearest.distance)
      nearest = {table_.lengths[i] + u * purnel::length(along), t, direction};
  });
  if (std::isinf(nearest.distance)) return std::nullopt;
  return nearest;
}

std::optional<RailProbe::Hit> RailProbe::cast_across(Point from, Point tangent) const {
  std::optional<Hit> left = cast(from, left_of(tangent)), right = cast(from, -left_of(tangent));
  // The strict comparison leaves equals to the left.
  return right && (!left || right->distance < left->distance) ? right : left;
}

}  // namespace purnel
