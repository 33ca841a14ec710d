/*
 * Finds the two long sides of a band and stretches y between them so that gentle waves become
 * level. StripMorph::of splits the ring at its least and greatest x into two chains, takes a
 * median height for each, and keeps the parts that run along near it as that side's profile.
 * straighten maps the heights between the two profiles linearly to those between the medians, and
 * restore undoes it. Both leave x as it is, so they read the sides at the same place.
 */
#include "stitch/fill/guided/strip_morph.h"

#include <algorithm>
#include <cmath>

#include "base/median.h"
#include "base/numbers.h"
#include "stitch/fill/guided/bending.h"

namespace purnel {

namespace {

constexpr std::size_t fewest_points = 8;
constexpr double shortest_band = 20;
constexpr double narrowest_band = 10;
constexpr double most_backtrack = 1;  // a side that turns back further has a bay

// How far a side may wave and still steer the rows.
constexpr double highest_wave = 5;
constexpr double highest_wave_by_width = 0.15;

/// One way round the ring from its least x to its greatest, with an x that never falls.
std::optional<Polyline> ring_chain(const Ring& ring, std::size_t first, std::size_t last, bool forwards) {
  Polyline chain = {ring[first]};
  for (std::size_t i = first; i != last;) {
    i = (i + (forwards ? 1 : ring.size() - 1)) % ring.size();
    // The comparison is with the greatest x so far, so small steps back add up: after 10, 9.5
    // passes and 8.9 does not. Those that pass are lifted to that x, which keeps the chain sorted
    // for the search in chain_offset_at.
    if (ring[i].x < chain.back().x - most_backtrack) return std::nullopt;
    chain.push_back({std::max(ring[i].x, chain.back().x), ring[i].y});
  }
  return chain;
}

double chain_offset_at(const Polyline& chain, double x) {
  if (!(x > chain.front().x)) return chain.front().y;
  if (x >= chain.back().x) return chain.back().y;
  // The two returns above leave x strictly between the ends, so `next` has a point before it and
  // is not the end.
  auto next = std::partition_point(chain.begin(), chain.end(), [x](Point point) { return point.x < x; });
  Point from = next[-1], to = next[0];
  return to.x - from.x < 1e-12 ? to.y : from.y + (x - from.x) / (to.x - from.x) * (to.y - from.y);
}

// Samples at equal distances in x, so that a stretch with many points weighs no more than a long
// edge with two.
double chain_median_offset(const Polyline& chain, double span) {
  std::size_t steps = count_pieces(span, bending_step);
  std::vector<double> offsets;
  for (std::size_t i = 0; i <= steps; ++i) {
    double x = chain.front().x + static_cast<double>(i) * span / static_cast<double>(steps);
    offsets.push_back(chain_offset_at(chain, x));
  }
  return upper_median(std::move(offsets));
}

/// The points of a side that run along near its median; none unless they make up half of it.
Polyline chain_profile(const Polyline& chain, double median, double tolerance, double span) {
  // A step counts as flat up to a slope of one half, about 27°: 4 up over 10 along does, 6 up
  // doesn't.
  auto is_flat = [](Point step) { return step.x > 1e-9 && std::abs(step.y) <= 0.5 * step.x; };
  Polyline profile;
  double covered = 0;
  bool kept_last = false;
  for (std::size_t i = 0; i < chain.size(); ++i) {
    bool runs_along = (i > 0 && is_flat(chain[i] - chain[i - 1])) ||
                      (i + 1 < chain.size() && is_flat(chain[i + 1] - chain[i]));
    bool is_kept = runs_along && std::abs(chain[i].y - median) <= tolerance;
    // Only the way between two kept neighbours counts. On a span of 100, a cover of 50 keeps the
    // profile and 49 empties it.
    if (is_kept && kept_last) covered += chain[i].x - chain[i - 1].x;
    if (is_kept) profile.push_back(chain[i]);
    kept_last = is_kept;
  }
  return span > 2 * covered ? Polyline{} : profile;
}

}  // namespace

double StripMorph::Side::offset_at(double x) const {
  return profile.empty() ? median : chain_offset_at(profile, x);
}

// True for an empty profile as well, since offset_at then gives the median everywhere.
bool StripMorph::Side::is_level() const {
  return std::all_of(profile.begin(), profile.end(),
                     [this](Point p) { return std::abs(p.y - median) <= 1e-6; });
}

std::optional<StripMorph> StripMorph::of(const Ring& ring) {
  if (ring.size() < fewest_points) return std::nullopt;
  auto [least, greatest] =
      std::minmax_element(ring.begin(), ring.end(), [](Point a, Point b) { return total_less(a.x, b.x); });
  double span = greatest->x - least->x;
  if (!(span >= shortest_band)) return std::nullopt;

  auto first = static_cast<std::size_t>(least - ring.begin());
  auto last = static_cast<std::size_t>(greatest - ring.begin());
  std::optional<Polyline> low = ring_chain(ring, first, last, true);
  std::optional<Polyline> high = ring_chain(ring, first, last, false);
  if (!low || !high) return std::nullopt;
  double middle = least->x + span / 2;
  // Which way round is the lower side depends on the direction of the ring, so the heights at the
  // middle decide.
  if (chain_offset_at(*high, middle) < chain_offset_at(*low, middle)) std::swap(low, high);

  double low_median = chain_median_offset(*low, span);
  double high_median = chain_median_offset(*high, span);
  double width = high_median - low_median;
  if (!(width > narrowest_band)) return std::nullopt;
  // A band 20 wide allows waves of 3, one 40 wide is held to 5 instead of 6. As neither side
  // strays by more than 15% of the width, at least 70% of it remains between them, and straighten
  // has no zero to divide by.
  double tolerance = std::min(highest_wave_by_width * width, highest_wave);
  Side lower{low_median, chain_profile(*low, low_median, tolerance, span)};
  Side upper{high_median, chain_profile(*high, high_median, tolerance, span)};
  if (lower.is_level() && upper.is_level()) return std::nullopt;
  return StripMorph(std::move(lower), std::move(upper));
}

Point StripMorph::straighten(Point point) const {
  double low = lower_.offset_at(point.x), high = upper_.offset_at(point.x);
  // With medians 0 and 20 and sides at 2 and 20 here, a y of 11 is halfway and becomes 10; restore
  // turns 10 into 2 + 0.5 * 18 = 11. Points outside the band are scaled by the same share.
  return {point.x, (point.y - low) / (high - low) * (upper_.median - lower_.median) + lower_.median};
}

Point StripMorph::restore(Point point) const {
  double low = lower_.offset_at(point.x), high = upper_.offset_at(point.x);
  return {point.x, low + (point.y - lower_.median) / (upper_.median - lower_.median) * (high - low)};
}

}  // namespace purnel
