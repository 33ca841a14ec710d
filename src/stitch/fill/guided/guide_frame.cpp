/*
 * Turns a guide into evenly spaced points with a tangent at each and a curvature for each piece
 * between them, and measures places by these. GuideFrame::of divides the guide, smooths it and
 * divides it again, since smoothing may leave uneven gaps. guide_project takes the nearest place
 * on the polyline as a start and refines it against the interpolated tangents of guide_point_at.
 * to_design uses those same tangents, which is what makes it the way back. Before the first point
 * and after the last, the end tangents carry on with no curvature.
 */
#include "stitch/fill/guided/guide_frame.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/smoothing.h"
#include "stitch/fill/guided/bending.h"

namespace purnel {

namespace {

constexpr double longest_guide = 20'000;
constexpr std::size_t most_steps = 4000;
constexpr std::int64_t hint_reach = 8;  // segments to either side
constexpr int newton_steps = 6;

/// The points between `count` pieces of equal length, and both ends.
Polyline divide_polyline(std::span<const Point> line, std::size_t count) {
  Polyline points;
  for (const PathSample& sample :
       resample_polyline(line, polyline_length(line) / static_cast<double>(count))) {
    points.push_back(sample.point);
  }
  return points;
}

}  // namespace

std::optional<GuideFrame> GuideFrame::of(std::span<const Point> guide, int smoothing_passes) {
  double drawn_length = polyline_length(guide);
  // Written as a negation so that a NaN length is refused too, before pieces are counted from it.
  if (!(drawn_length >= shortest_guide && drawn_length <= longest_guide)) return std::nullopt;
  Polyline smooth = divide_polyline(guide, count_pieces(drawn_length, bending_step));
  smooth_between_ends(smooth, smoothing_passes);

  double smooth_length = polyline_length(smooth);
  if (!(smooth_length >= shortest_guide)) return std::nullopt;
  // Where the cap applies, the pieces get longer instead of more: a smooth guide of 16,000 has
  // steps of 4 or more. Code that uses the frame must therefore go by step_, not by bending_step.
  std::size_t steps = std::min(count_pieces(smooth_length, bending_step), most_steps);
  return GuideFrame(divide_polyline(smooth, steps), smooth_length / static_cast<double>(steps));
}

GuideFrame::GuideFrame(Polyline points, double step) : points_(std::move(points)), step_(step) {
  std::size_t last = points_.size() - 1;
  for (std::size_t i = 0; i <= last; ++i) {
    // Inner points take the direction between their two neighbours, the ends that of their one
    // piece.
    tangents_.push_back(unit(points_[std::min(i + 1, last)] - points_[i > 0 ? i - 1 : 0]));
  }
  for (std::size_t i = 0; i < last; ++i) {
    Point between = unit(tangents_[i] + tangents_[i + 1]);
    // Across the mean direction, the change between two unit tangents is twice the sine of half
    // the turn, nearly the turn itself. A left turn of 0.1 radians over a step of 2 gives about
    // 0.05, a radius of 20.
    curvatures_.push_back(cross(between, tangents_[i + 1] - tangents_[i]) / step_);
  }
}

std::size_t GuideFrame::segment_at(double along) const {
  return std::min(to_count<std::size_t>(along / step_), curvatures_.size() - 1);
}

double GuideFrame::curvature_at(double along) const {
  return along <= 0 || along >= total_length() ? 0 : curvatures_[segment_at(along)];
}

PathSample GuideFrame::guide_point_at(double along) const {
  if (along <= 0) return {points_.front() + along * tangents_.front(), tangents_.front()};
  double beyond = along - total_length();
  if (beyond >= 0) return {points_.back() + beyond * tangents_.back(), tangents_.back()};
  std::size_t i = segment_at(along);
  double share = along / step_ - static_cast<double>(i);
  // The tangent is blended between the points because the direction of the bare segments jumps at
  // each point, and places off the guide would jump with it.
  return {points_[i] + share * (points_[i + 1] - points_[i]),
          unit(tangents_[i] + share * (tangents_[i + 1] - tangents_[i]))};
}

double GuideFrame::nearest_along(Point point, std::optional<double> hint) const {
  // The rays before and after the guide count as segments -1 and `segments`.
  auto segments = static_cast<std::int64_t>(curvatures_.size());
  std::int64_t first = -1, last = segments;
  if (hint) {
    std::int64_t hinted = to_count<std::int32_t>(std::floor(*hint / step_));
    first = std::max(hinted - hint_reach, first);
    last = std::min(hinted + hint_reach, last);
  }

  double nearest = 0;
  double least_square = std::numeric_limits<double>::max();
  auto offer = [&](Point on_guide, double along) {
    double square = dot(point - on_guide, point - on_guide);
    // On a tie the earlier segment wins. A NaN distance is passed over.
    if (!(square < least_square)) return;
    least_square = square;
    nearest = along;
  };
  for (std::int64_t segment = first; segment <= last; ++segment) {
    if (segment < 0) {
      // The limit at zero makes this a ray that ends at the first point; otherwise it would
      // compete with the guide itself.
      double before = std::min(dot(point - points_.front(), tangents_.front()), 0.0);
      offer(points_.front() + before * tangents_.front(), before);
    } else if (segment == segments) {
      double beyond = std::max(dot(point - points_.back(), tangents_.back()), 0.0);
      offer(points_.back() + beyond * tangents_.back(), total_length() + beyond);
    } else {
      auto i = static_cast<std::size_t>(segment);
      Point way = points_[i + 1] - points_[i];
      // The lower limit on the divisor gives two coinciding points a share of 0 instead of NaN.
      double share = std::clamp(dot(point - points_[i], way) / std::max(dot(way, way), 1e-12), 0.0, 1.0);
      offer(points_[i] + share * way, (static_cast<double>(i) + share) * step_);
    }
  }
  return nearest;
}

Point GuideFrame::guide_project(Point point, std::optional<double> hint) const {
  // The nearest place is only a start: the way back goes along normals that turn smoothly.
  double along = nearest_along(point, hint);
  for (int i = 0; i < newton_steps; ++i) {
    auto [foot, tangent] = guide_point_at(along);
    double aside = cross(tangent, point - foot);
    // A Newton step towards the place where the point lies square to the tangent. At 5 to the left
    // of a left bend of radius 10 the divisor is 0.5, so the step doubles. Near the centre of a
    // bend it would reach zero and then change sign; 0.25 limits the step to four times what is
    // left. Nothing here tests whether it has settled, so ring_in_frame compares the way back with
    // the outline.
    along += dot(point - foot, tangent) / std::max(1 - aside * curvature_at(along), 0.25);
  }
  // The foot is taken afresh because the last step has moved `along`, and y must belong to the x
  // that is returned.
  auto [foot, tangent] = guide_point_at(along);
  return {along, cross(tangent, point - foot)};
}

Point GuideFrame::to_design(Point place) const {
  auto [foot, tangent] = guide_point_at(place.x);
  return foot + place.y * left_of(tangent);
}

}  // namespace purnel
