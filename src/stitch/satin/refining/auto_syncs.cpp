#include "stitch/satin/refining/auto_syncs.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/numbers.h"
#include "geom/angles.h"
#include "stitch/satin/column/rail_probe.h"
#include "stitch/satin/column/sync_chain.h"

namespace purnel {

namespace {

/// How much a rail's tangent is worth: 1 where the rail is straight, less the more it turns there.
double rail_turn_weight(const RailProbe& rail, double s) {
  Point before = unit(rail.at(s) - rail.at(s - 8)), after = unit(rail.at(s + 8) - rail.at(s));
  return 1 / (4 * std::abs(turn_angle(before, after)) + 1);
}

/// What lies straight across from a place on rail `from`, square to the blend of both rails' directions.
std::optional<RailProbe::Hit> facing(const RailProbe& from, const RailProbe& to, double s) {
  Point start = point_at_length(from.table(), s);
  Point tangent = from.tangent(s);
  std::optional<RailProbe::Hit> hit = to.cast_across(start, tangent);
  if (!hit) return std::nullopt;
  Point side = hit->direction;
  Point own_part = rail_turn_weight(from, s) * tangent;
  for (int pass = 0; pass < 3 && hit; ++pass) {
    Point blend = rail_turn_weight(to, hit->along) * to.tangent(hit->along) + own_part;
    if (length(blend) < 0.5) return std::nullopt;
    Point normal = left_of(unit(blend));
    hit = to.cast(start, cross(side, blend) <= 0 ? normal : -normal);
  }
  return hit;
}

/// Near an end that isn't pointed, a rung must not be further askew than it is from the end.
bool suits_end(double end_width, double to_end_from, double to_end_to, double rung_length) {
  if (!(end_width >= 1)) return true;
  return !(std::fmin(std::abs(to_end_from - to_end_to), rung_length) > std::fmin(to_end_from, to_end_to));
}

/// `take(place on from, place on to)` for every place on one rail that faces the other one.
template <class Take>
void find_facing(const RailProbe& from, const RailProbe& to, bool closed, double start_width,
                 double end_width, Take&& take) {
  constexpr std::size_t most_places =
      5000;  // the longest chain among them may take the square of their number
  std::size_t count = std::min(to_count<std::size_t>(from.length() / 5), most_places);
  for (std::size_t i = 1; i < count; ++i) {
    double s = static_cast<double>(i) * from.length() / static_cast<double>(count);
    std::optional<RailProbe::Hit> hit = facing(from, to, s);
    if (!hit || hit->distance > longest_sync) continue;
    if (!closed && !(suits_end(start_width, s, hit->along, hit->distance) &&
                     suits_end(end_width, from.length() - s, to.length() - hit->along, hit->distance)))
      continue;
    take(s, hit->along);
  }
}

}  // namespace

std::vector<SyncPair> auto_sync_pairs(const Column& column) {
  if (column.rail_a.size() < 2 || column.rail_b.size() < 2) return {};
  RailProbe a(column.rail_a, column.closed), b(column.rail_b, column.closed);
  double start_width = distance(column.rail_a.front(), column.rail_b.front());
  double end_width = distance(column.rail_a.back(), column.rail_b.back());
  std::vector<SyncPair> pairs;
  find_facing(a, b, column.closed, start_width, end_width, [&](double on_a, double on_b) {
    pairs.push_back({on_a, on_b});
  });
  find_facing(b, a, column.closed, start_width, end_width, [&](double on_b, double on_a) {
    pairs.push_back({on_a, on_b});
  });
  return longest_rising_chain(std::move(pairs));
}

Column add_auto_syncs(const Column& column) {
  Column result = column;
  for (SyncPair candidate : auto_sync_pairs(column)) {
    bool is_far = std::none_of(column.syncs.begin(), column.syncs.end(), [candidate](SyncPair own) {
      return std::abs(own.along_a - candidate.along_a) < 10 || std::abs(own.along_b - candidate.along_b) < 10;
    });
    auto after = std::lower_bound(result.syncs.begin(), result.syncs.end(), candidate,
                                  [](SyncPair s, SyncPair r) { return s.along_a < r.along_a; });
    bool fits = (after == result.syncs.begin() || rises(after[-1], candidate)) &&
                (after == result.syncs.end() || rises(candidate, *after));
    if (is_far && fits) result.syncs.insert(after, candidate);
  }
  return result;
}

}  // namespace purnel
