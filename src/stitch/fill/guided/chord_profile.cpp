/*
 * Samples how far a guide lies to the left of its chord, at equal steps along that chord, and
 * shears points by this amount. ChordProfile::of refuses guides that are too short or too steep.
 * The constructor then fills two tables of equal size, one with offsets and one with the guide's
 * length up to each sample. warp turns a place on the chord into a length and takes the offset
 * away. unwarp searches the length table for the same place and adds the offset again, so both
 * must read the same unchanged tables.
 */
#include "stitch/fill/guided/chord_profile.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/smoothing.h"
#include "stitch/fill/guided/bending.h"

namespace purnel {

namespace {

constexpr double steepest_slope = 1.73;  // about 60°
constexpr double longest_sample_step = 10;
constexpr int smoothing_passes = 2;

bool keeps_to(Point direction, std::span<const Point> guide) {
  for (std::size_t i = 1; i < guide.size(); ++i) {
    Point segment = guide[i] - guide[i - 1];
    if (length(segment) <= 1e-9) continue;
    // The cross product over the dot product is the tangent of the angle to the chord. A segment
    // 10 ahead and 15 aside gives 1.5 and passes, one 20 aside gives 2 and fails. The negated test
    // also refuses NaN.
    double ahead = dot(direction, segment);
    if (!(ahead > 0 && std::abs(cross(direction, segment)) <= steepest_slope * ahead)) return false;
  }
  return true;
}

/// The guide with x along its chord, rising, and y to the left of it.
Polyline seen_from_chord(std::span<const Point> guide, Point direction, double chord) {
  Polyline profile = {{0, 0}};
  for (Point point : guide.subspan(1)) {
    Point seen{dot(point - guide.front(), direction), cross(direction, point - guide.front())};
    // Keeping x strictly rising means that sample_offsets doesn't divide by a width of zero.
    if (seen.x <= chord && seen.x > profile.back().x + 1e-6) profile.push_back(seen);
  }
  // Rounding may put the guide's last point just past the chord, where it is dropped. This closes
  // the profile at the chord's end and leaves it with two points or more.
  if (chord > profile.back().x) profile.push_back({chord, 0});
  return profile;
}

std::vector<double> sample_offsets(const Polyline& profile, std::size_t steps, double step) {
  std::vector<double> offsets;
  std::size_t segment = 0;
  for (std::size_t i = 0; i <= steps; ++i) {
    double x = static_cast<double>(i) * step;
    while (segment + 2 < profile.size() && profile[segment + 1].x < x) ++segment;
    Point from = profile[segment], to = profile[segment + 1];
    offsets.push_back(from.y + std::clamp((x - from.x) / (to.x - from.x), 0.0, 1.0) * (to.y - from.y));
  }
  return offsets;
}

}  // namespace

std::optional<ChordProfile> ChordProfile::of(std::span<const Point> guide) {
  if (guide.empty()) return std::nullopt;
  double chord = distance(guide.front(), guide.back());
  if (!(std::isfinite(chord) && chord >= shortest_guide)) return std::nullopt;
  Point direction = (guide.back() - guide.front()) / chord;
  if (!keeps_to(direction, guide)) return std::nullopt;
  return ChordProfile(guide, direction, chord);
}

ChordProfile::ChordProfile(std::span<const Point> guide, Point direction, double chord)
    : start_(guide.front()), direction_(direction) {
  std::size_t steps = count_pieces(chord, longest_sample_step);
  step_ = chord / static_cast<double>(steps);
  offsets_ = sample_offsets(seen_from_chord(guide, direction, chord), steps, step_);
  smooth_between_ends(offsets_, smoothing_passes);

  // Each offset is held against its neighbour's final value, so the order matters. With a step of
  // 10 it may differ by 17.3 at most, and the length grows by between 10 and about 20. Lengths
  // therefore rise strictly, as the search and the division in unwarp need.
  double most_rise = steepest_slope * step_;
  lengths_ = {0};
  for (std::size_t i = 1; i <= steps; ++i) {
    offsets_[i] = std::clamp(offsets_[i], offsets_[i - 1] - most_rise, offsets_[i - 1] + most_rise);
    lengths_.push_back(lengths_.back() + length({step_, offsets_[i] - offsets_[i - 1]}));
  }
}

double ChordProfile::value_at(const std::vector<double>& samples, double on_chord) const {
  double place = on_chord / step_;
  // Past the last sample the last piece is extended: with 11 samples, place 12 gives i = 9 and a
  // share of 3.
  std::size_t i = std::min(to_count<std::size_t>(place), samples.size() - 2);
  return samples[i] + (place - static_cast<double>(i)) * (samples[i + 1] - samples[i]);
}

Point ChordProfile::warp(Point point) const {
  double on_chord = dot(point - start_, direction_);
  double across = cross(direction_, point - start_) - value_at(offsets_, on_chord);
  return start_ + value_at(lengths_, on_chord) * direction_ + across * left_of(direction_);
}

Point ChordProfile::unwarp(Point point) const {
  double along = dot(point - start_, direction_);
  // Leaving out the first and last entry keeps next[-1] and next[0] valid for places beyond the
  // ends too. With lengths 0, 12, 24 and a step of 10, 18 along gives (6 / 12 + 1) * 10 = 15 on
  // the chord.
  auto next = std::upper_bound(lengths_.begin() + 1, lengths_.end() - 1, along);
  double steps_before = static_cast<double>(next - lengths_.begin() - 1);
  double on_chord = ((along - next[-1]) / (next[0] - next[-1]) + steps_before) * step_;
  double across = cross(direction_, point - start_) + value_at(offsets_, on_chord);
  return start_ + on_chord * direction_ + across * left_of(direction_);
}

}  // namespace purnel
