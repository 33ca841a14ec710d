/*
 * Cuts the folded stretch off either end of an open column, where both rails leave nearly the same
 * point in opposite directions. One routine knows only the start, so the other end is handled by
 * reversing the column first and turning it back afterwards. Sync pairs count arc length from the
 * start, so they move along with every cut.
 */
#include "stitch/satin/refining/folded_ends.h"

#include <cmath>
#include <cstddef>
#include <optional>

#include "geom/polyline.h"

namespace purnel {

namespace {

struct StraightRun {
  std::size_t count = 0;  // of segments
  Point direction;
};

/// The straight run from the rail's first point to where it comes back near its last one.
std::optional<StraightRun> straight_end_run(const Polyline& rail) {
  std::size_t count = rail.size(), i = 1;
  while (i + 1 < count && !(distance(rail[i], rail.back()) <= 1)) ++i;
  // The run may not reach the last vertex, so two points at least are left after the cut.
  if (i + 1 >= count || distance(rail[0], rail[i]) < 1e-6) return std::nullopt;
  Point direction = unit(rail[i] - rail[0]);
  for (std::size_t k = 1; k < i; ++k)
    if (!(std::abs(cross(direction, rail[k] - rail[0])) < 0.5)) return std::nullopt;
  return StraightRun{i, direction};
}

double drop_first(Polyline& rail, std::size_t count) {
  auto end = rail.begin() + static_cast<std::ptrdiff_t>(count);
  double dropped = polyline_length({rail.begin(), end + 1});
  rail.erase(rail.begin(), end);
  return dropped;
}

bool trim_start(Column& column) {
  if (column.rail_a.size() < 3 || column.rail_b.size() < 3) return false;
  if (!(distance(column.rail_a.front(), column.rail_b.front()) < 1)) return false;
  std::optional<StraightRun> a = straight_end_run(column.rail_a), b = straight_end_run(column.rail_b);
  // Both directions have length 1, so this asks for less than about 12 degrees off exactly
  // opposite.
  if (!a || !b || !(dot(a->direction, b->direction) <= -0.98)) return false;
  double from_a = drop_first(column.rail_a, a->count), from_b = drop_first(column.rail_b, b->count);
  for (SyncPair& sync : column.syncs) sync = {sync.along_a - from_a, sync.along_b - from_b};
  // A pair at 12 on a rail that lost 5 is now at 7; one at 4 would be at -1, off the rail, and
  // goes.
  std::erase_if(column.syncs, [](SyncPair sync) { return !(sync.along_a > 0 && sync.along_b > 0); });
  return true;
}

}  // namespace

Column trim_folded_ends(const Column& column) {
  if (column.closed) return column;
  Column trimmed = column, reversed = reverse_column(column);
  if (trim_start(reversed)) trimmed = reverse_column(reversed);
  trim_start(trimmed);
  return trimmed;
}

}  // namespace purnel
