/*
 * Measures a closed outline so that it can be compared with exact shapes. `SampledOutline::of`
 * samples the curve, takes area, centroid and second moments from the sample ring, and turns the
 * moments into the radii and angle of an ellipse. The order matters: moments are taken about the
 * centroid, and both divide by the area, so tiny outlines are turned away first. `in_frame` then
 * gives the same samples relative to that centre.
 */
#include "tracer/primitives/sampled_outline.h"

#include <cmath>

#include "geom/ring.h"
#include "tracer/curves/chains.h"

namespace purnel {
namespace {

constexpr int samples_per_segment = 24;
/// In pixels.
constexpr double least_area = 20;
constexpr double least_major_axis = 6;

/// Per unit of area.
struct SecondMoments {
  double xx = 0, yy = 0, xy = 0;
};

// `area` keeps its sign: walking the ring the other way flips both the sum and the area, so the
// quotient stays the same.
Point centroid(const Ring& ring, double area) {
  Point sum;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const Point from = ring[i], to = ring[(i + 1) % ring.size()];
    sum += cross(from, to) * (from + to);
  }
  return sum / (6 * area);
}

SecondMoments moments_about(Point centre, const Ring& ring, double area) {
  SecondMoments sums;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const Point from = ring[i] - centre, to = ring[(i + 1) % ring.size()] - centre;
    const double weight = cross(from, to);
    sums.xx += weight * (from.x * from.x + from.x * to.x + to.x * to.x);
    sums.yy += weight * (from.y * from.y + from.y * to.y + to.y * to.y);
    sums.xy += weight * (2 * from.x * from.y + from.x * to.y + to.x * from.y + 2 * to.x * to.y);
  }
  return {sums.xx / (12 * area), sums.yy / (12 * area), sums.xy / (24 * area)};
}

}  // namespace

std::optional<SampledOutline> SampledOutline::of(const GeomSubpath& outline, bool on_grid) {
  if (!outline.closed || outline.node_count() < 2) return std::nullopt;
  SampledOutline sampled;
  sampled.samples = sample_subpath(outline, samples_per_segment);
  const double area = signed_area(sampled.samples);
  sampled.area = std::abs(area);
  // The finite check is needed besides the size check, since a NaN area compares false with
  // `least_area`.
  if (!is_finite(sampled.samples) || sampled.area < least_area) return std::nullopt;
  sampled.centre = centroid(sampled.samples, area);

  const auto [xx, yy, xy] = moments_about(sampled.centre, sampled.samples, area);
  const double mean = (xx + yy) / 2, spread = length({(xx - yy) / 2, xy});
  // A filled ellipse has the variance r²/4 along an axis of radius r, hence twice the root. `mean`
  // plus and minus `spread` are the variances along the two axes; rounding can push the smaller
  // below zero.
  sampled.major_radius = 2 * std::sqrt(mean + spread);
  sampled.minor_radius = 2 * std::sqrt(std::fmax(mean - spread, 0));
  // Near a circle the direction would be noise. Radii of 10 and 9.95 give a spread of about 0.005
  // of the mean, so the angle is 0.
  sampled.angle = spread < 0.01 * mean ? 0 : std::atan2(2 * xy, xx - yy) / 2;

  const double major_axis = 2 * sampled.major_radius;
  if (!std::isfinite(major_axis) || major_axis < least_major_axis) return std::nullopt;
  // A major axis of 500 pixels allows 1 pixel; below 250 the floor of 0.5 holds, or 0.75 on the
  // grid.
  sampled.tolerance = std::fmax(0.002 * major_axis, 0.5) * (on_grid ? 1.5 : 1);
  return sampled;
}

Ring SampledOutline::in_frame(double axis_angle) const {
  const Point axis = {std::cos(axis_angle), std::sin(axis_angle)};
  Ring turned;
  turned.reserve(samples.size());
  for (Point sample : samples) turned.push_back({dot(axis, sample - centre), cross(axis, sample - centre)});
  return turned;
}

}  // namespace purnel
