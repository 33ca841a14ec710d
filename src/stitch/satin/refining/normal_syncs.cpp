/*
 * Ties places on one rail to the foot of their normal on the other one, either at sharp corners or
 * at even steps. Each rail takes its turn as the source; the pairs found from rail b are swapped,
 * sorted in with those from rail a and passed through `rising_pairs`. A normal that misses the
 * other rail, or is longer than `longest_sync`, gives no pair.
 */
#include "stitch/satin/refining/normal_syncs.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/numbers.h"
#include "geom/angles.h"
#include "stitch/satin/column/rail_probe.h"
#include "stitch/satin/column/sync_chain.h"

namespace purnel {

namespace {

std::optional<RailProbe::Hit> normal_foot(const RailProbe& other, Point from, Point tangent) {
  std::optional<RailProbe::Hit> hit = other.cast_across(from, tangent);
  return hit && hit->distance <= longest_sync ? hit : std::nullopt;
}

bool is_corner(Point in, Point out) {
  constexpr double least_turn = 0.6;
  constexpr double surely_straighter = 0.83;  // a little over its cosine: spares most of the arc tangents
  return dot(in, out) < surely_straighter && std::abs(turn_angle(in, out)) >= least_turn;
}

/// Pairs whose `along_a` is on the inner rail.
std::vector<SyncPair> pairs_round_corners(const Polyline& inner, const Polyline& outer_rail) {
  constexpr double beside_corner = 0.25;
  std::vector<SyncPair> pairs;
  if (inner.size() < 3 || outer_rail.size() < 2) return pairs;
  std::optional<RailProbe> outer;  // most rails have no corner
  double along = 0;
  Point out = unit(inner[1] - inner[0]);
  for (std::size_t i = 1; i + 1 < inner.size(); ++i) {
    along += distance(inner[i - 1], inner[i]);
    Point in = out;
    out = unit(inner[i + 1] - inner[i]);
    if (!is_corner(in, out)) continue;

    if (!outer) outer.emplace(outer_rail);
    // Both normals start in the corner itself, one square to the segment before it and one to the
    // segment after it. The stretch between their feet is what the fan has to cover.
    std::optional<RailProbe::Hit> before = normal_foot(*outer, inner[i], in);
    std::optional<RailProbe::Hit> after = normal_foot(*outer, inner[i], out);
    if (!before || !after || !(after->along > before->along + 1)) continue;
    // The signs differ when the other rail lies on the outer side of the turn: for a left turn, to
    // the right. On the inner side the normals would cross instead of fanning out.
    bool is_outside_the_turn = cross(in, out) * cross(in, before->direction) < 0;
    double outer_turn = turn_angle(outer->tangent(before->along), outer->tangent(after->along));
    if (!is_outside_the_turn || !(std::abs(outer_turn) > 0.3)) continue;
    // One place can't be tied to two and still rise, so the corner is split: one at 40 gives pairs
    // at 39.75 and 40.25.
    pairs.push_back({along - beside_corner, before->along});
    pairs.push_back({along + beside_corner, after->along});
  }
  return pairs;
}

/// Pairs whose `along_a` is on `rail`.
std::vector<SyncPair> pairs_along(const RailProbe& rail, const RailProbe& other) {
  constexpr double step = 5;
  std::vector<SyncPair> pairs;
  // Stays a full step off the far end: a rail 23 long is probed at 5, 10 and 15.
  for (double along = step; along < rail.length() - step; along += step) {
    if (std::optional<RailProbe::Hit> foot = normal_foot(other, rail.at(along), rail.tangent(along, 1.5)))
      pairs.push_back({along, foot->along});
  }
  return pairs;
}

// `from_b` has its own rail first, so its pairs are turned round here. After that `along_a` is on
// rail a throughout.
std::vector<SyncPair> sorted_together(std::vector<SyncPair> from_a, const std::vector<SyncPair>& from_b) {
  for (SyncPair pair : from_b) from_a.push_back({pair.along_b, pair.along_a});
  std::ranges::stable_sort(from_a, total_less, &SyncPair::along_a);
  return from_a;
}

}  // namespace

std::vector<SyncPair> corner_sync_pairs(const Column& column) {
  return rising_pairs(sorted_together(pairs_round_corners(column.rail_a, column.rail_b),
                                      pairs_round_corners(column.rail_b, column.rail_a)),
                      0.1);
}

Column with_corner_syncs(Column column) {
  if (column.syncs.empty()) column.syncs = corner_sync_pairs(column);
  return column;
}

std::vector<SyncPair> normal_sync_pairs(const Column& column) {
  constexpr double off_end = 2.5;
  RailProbe a(column.rail_a), b(column.rail_b);
  std::vector<SyncPair> pairs = sorted_together(pairs_along(a, b), pairs_along(b, a));
  // Both places of a pair must be clear of the ends, as a foot can land near an end even when its
  // source doesn't.
  std::erase_if(pairs, [&](SyncPair pair) {
    return !(pair.along_a > off_end && pair.along_a < a.length() - off_end && pair.along_b > off_end &&
             pair.along_b < b.length() - off_end);
  });
  return rising_pairs(pairs, 1);
}

}  // namespace purnel
