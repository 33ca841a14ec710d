/*
 * Finds where a sampled ring turns sharply, fits a line to the points on either side and puts a
 * corner where the two lines cross. Turns and sides are measured on the smoothed ring, while the
 * points that are kept come from the ring itself; both are addressed by the same indices, so they
 * must have equally many points. Corners are first chosen so that the stretches they replace stay
 * apart, and the ring is then rebuilt in one walk.
 */
#include "tracer/curves/corners.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "geom/angles.h"
#include "tracer/curves/lines_and_arcs.h"
#include "tracer/curves/turns.h"

namespace purnel {
namespace {

constexpr std::size_t least_points = 16;
// In pixels.
constexpr double turn_window = 1;
constexpr double candidate_distance = 1.5;
constexpr double least_side_length = 0.8;
/// In degrees. The sides of a sharper spike meet anywhere.
constexpr double most_turn = 160;

struct Corner {
  std::size_t index = 0;  // of the point that it replaces
  Point place;
};

/// The sharpest turns, each of which silences the points around it; in rising order.
std::vector<std::size_t> find_candidates(const Resampled& ring, std::span<const Point> calm,
                                         double min_angle) {
  std::size_t count = calm.size();
  // The window is at least three steps, however coarse the sampling.
  std::vector<double> angles =
      turning_angles(calm, true, std::max<std::size_t>(ring.steps_in(turn_window), 3), min_angle);
  std::vector<std::size_t> sharp;
  for (std::size_t i = 0; i < count; ++i) {
    if (angles[i] >= min_angle) sharp.push_back(i);
  }
  // From the sharpest down, so that a weaker turn can't silence a stronger one; equal turns keep
  // ring order.
  std::ranges::stable_sort(sharp, [&](std::size_t a, std::size_t b) { return angles[a] > angles[b]; });

  std::size_t radius = std::min(ring.steps_in(candidate_distance), count / 2);
  std::vector<char> silenced(count);
  std::vector<std::size_t> candidates;
  for (std::size_t index : sharp) {
    if (silenced[index]) continue;
    candidates.push_back(index);
    // Covers the point and `radius` points on each side, across the ring's seam if need be. The
    // radius is at most half the count, so the unsigned sum can't fall below zero.
    for (std::size_t i = 0; i <= 2 * radius; ++i) silenced[(index + count - radius + i) % count] = 1;
  }
  std::ranges::sort(candidates);
  return candidates;
}

/// The line through `length` points from `first` on, if they are straight enough.
std::optional<FittedLine> straight_side(std::span<const Point> calm, std::size_t first, std::size_t length,
                                        double max_deviation) {
  Polyline side(length);
  for (std::size_t i = 0; i < length; ++i) side[i] = calm[(first + i) % calm.size()];
  std::optional<FittedLine> line = principal_axis(side);
  return line && line->deviation <= max_deviation ? line : std::nullopt;
}

/// Where the sides meet that lie from `skip` to `reach` points before and after `index`.
std::optional<Point> meeting_of_sides(std::span<const Point> calm, std::size_t index, std::size_t skip,
                                      std::size_t reach, const CornerTuning& tuning) {
  std::size_t length = reach - skip + 1;
  std::optional<FittedLine> in =
      straight_side(calm, index + calm.size() - reach, length, tuning.max_deviation);
  if (!in) return std::nullopt;
  std::optional<FittedLine> out = straight_side(calm, index + skip, length, tuning.max_deviation);
  if (!out) return std::nullopt;
  // Rounding can push the dot product of two unit vectors just past 1, where the arc cosine is not
  // a number.
  double turn = std::acos(std::clamp(dot(in->direction, out->direction), -1.0, 1.0)) * degrees_per_radian;
  double sine = cross(in->direction, out->direction);
  // Written as a negation so that a turn that is not a number is refused as well. Nearly parallel
  // lines are refused before the division by their sine.
  if (!(turn >= tuning.min_turn && turn <= most_turn && std::abs(sine) >= 1e-6)) return std::nullopt;
  // Goes along the first line to where it crosses the second. From (0, 0) along (1, 0), with the
  // other line through (5, 3) along (0, 1), the cross product is 5 and the sine 1, so they meet at
  // (5, 0).
  return in->centroid + in->direction * (cross(out->centroid - in->centroid, out->direction) / sine);
}

std::vector<Corner> find_corners(const Resampled& ring, std::span<const Point> calm,
                                 const CornerTuning& tuning) {
  std::size_t count = calm.size();
  std::size_t skip = ring.steps_in(tuning.skip);
  std::size_t least_reach = skip + ring.steps_in(least_side_length);
  // The points that one corner takes out: itself and `skip` on either side.
  std::size_t replaced = 2 * skip + 1;
  // Steps forward round the ring, from 1 to `count`: from 98 to 2 of 100 points it is 4. From a
  // point to itself it is a full round, so a lone candidate has the whole ring as its gap.
  auto steps_between = [&](std::size_t from, std::size_t to) { return (to + count - from - 1) % count + 1; };

  std::vector<std::size_t> candidates = find_candidates(ring, calm, tuning.min_angle);
  std::vector<Corner> corners;
  for (std::size_t i = 0; i < candidates.size(); ++i) {
    std::size_t index = candidates[i];
    std::size_t before = candidates[(i + candidates.size() - 1) % candidates.size()];
    std::size_t after = candidates[(i + 1) % candidates.size()];
    // A side must stay clear of the next candidate's rounding.
    std::size_t gap = std::min(steps_between(before, index), steps_between(index, after));
    // With a gap of 20 and a skip of 2, a side reaches at most 11 points from the turn.
    std::size_t reach = std::min(ring.steps_in(tuning.reach), gap / 2 + skip / 2);
    // A side that is too short gives no dependable direction, and from half the ring on the two
    // sides could share points.
    if (reach < least_reach || reach >= count / 2) continue;
    std::optional<Point> place = meeting_of_sides(calm, index, skip, reach, tuning);
    // The negated comparison also refuses a place that is not a number.
    if (!place || !(distance(*place, ring.points[index]) <= tuning.max_shift)) continue;
    // Candidates rise, so the difference can't wrap. A corner too close to the last accepted one
    // is dropped, which leaves at least one point between two replaced stretches.
    if (corners.empty() || index - corners.back().index > replaced) corners.push_back({index, *place});
  }
  // The same check across the seam, which the loop can't make: with a skip of 2, corners at 98 and
  // 2 of 100 points are 4 steps apart, no more than 5, so the later one goes.
  if (corners.size() >= 2 && steps_between(corners.back().index, corners.front().index) <= replaced) {
    corners.pop_back();
  }
  return corners;
}

}  // namespace

SharpenedRing restore_corners(const Resampled& ring, std::span<const Point> calm,
                              const CornerTuning& tuning) {
  std::size_t count = ring.points.size();
  if (count < least_points) return {};
  std::vector<Corner> corners = find_corners(ring, calm, tuning);
  if (corners.empty()) return {};

  std::size_t skip = ring.steps_in(tuning.skip);
  std::vector<char> replaced(count);
  for (Corner& corner : corners) {
    // From here on the index is that of the first replaced point, where the walk below inserts the
    // corner.
    corner.index = (corner.index + count - skip) % count;
    for (std::size_t i = 0; i <= 2 * skip; ++i) replaced[(corner.index + i) % count] = 1;
  }
  // The shift can carry a corner over the seam: with 100 points and a skip of 2, index 1 becomes
  // 99 and moves from first to last. The walk needs rising order.
  std::ranges::sort(corners, {}, &Corner::index);

  SharpenedRing sharpened;
  auto next = corners.begin();
  for (std::size_t i = 0; i < count; ++i) {
    if (next != corners.end() && next->index == i) {
      // Taken before the push, so it is the position that the corner is about to get.
      sharpened.corners.push_back(sharpened.points.size());
      sharpened.points.push_back(next++->place);
    }
    if (!replaced[i]) sharpened.points.push_back(ring.points[i]);
  }
  return sharpened;
}

}  // namespace purnel
