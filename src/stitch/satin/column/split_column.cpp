/*
 * Cuts an open column at the sampled rung whose middle lies nearest to a point. The place is found
 * as a mean parameter and turned into an arc length on each rail; rails and sync pairs are then
 * divided at those two lengths.
 */
#include "stitch/satin/column/split_column.h"

#include <algorithm>

#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// Where along the column, by its mean parameter, the rung with its middle nearest to the point lies.
double nearest_place(const ColumnParam& param, Point point) {
  // Halving the length gives steps of up to 2 units: a column 100 long is read at about 51 places,
  // both ends included, so the place found is a sample and not the exact nearest one.
  std::size_t count = step_count(0.5 * param.mean_total(), 1);
  RungReader reader(param);
  double best = 0, nearest = 0;
  for (std::size_t i = 0; i <= count; ++i) {
    double u = static_cast<double>(i) * param.mean_total() / static_cast<double>(count);
    double apart = distance(middle(reader.at(u)), point);
    if (i > 0 && !(apart < nearest)) continue;
    nearest = apart;
    best = u;
  }
  return best;
}

// Both halves hold the cut point, so they meet there. With lengths 0, 10, 20 and a cut at 10, the
// middle point goes to neither half as itself: the first gets the cut in its place, and the second
// drops it as a double.
std::pair<Polyline, Polyline> split_rail_at(const RailTable& rail, double s) {
  Point cut = point_at_length(rail, s);
  auto below = std::lower_bound(rail.lengths.begin(), rail.lengths.end(), s) - rail.lengths.begin();
  auto next = rail.points.begin() + below;
  Polyline before(rail.points.begin(), next), after = {cut};
  if (before.empty() || distance(before.back(), cut) > 1e-6) before.push_back(cut);
  std::copy_if(next, rail.points.end(), std::back_inserter(after),
               [cut](Point point) { return distance(point, cut) > 1e-6; });
  return {before, after};
}

}  // namespace

std::optional<std::pair<Column, Column>> split_column_at(const Column& column, Point point,
                                                         double min_length) {
  if (column.closed) return std::nullopt;
  std::optional<ColumnParam> param = column_param(column);
  if (!param) return std::nullopt;
  double u = nearest_place(*param, point);
  // Both pieces are measured along the centre line, not along the rails.
  if (min_length > u || min_length > param->mean_total() - u) return std::nullopt;

  SyncPair cut = lengths_at(*param, u);
  auto [a1, a2] = split_rail_at(param->table_a, cut.along_a);
  auto [b1, b2] = split_rail_at(param->table_b, cut.along_b);
  // A cut at the very end of a rail leaves a piece with one point, which is no rail.
  if (std::min({a1.size(), a2.size(), b1.size(), b2.size()}) < 2) return std::nullopt;
  Column first{std::move(a1), std::move(b1)}, second{std::move(a2), std::move(b2)};
  for (SyncPair sync : column.syncs) {
    // A pair on the cut, or before it on one rail and after it on the other, goes to neither
    // piece. Those of the second piece are counted from the cut, where its rails now begin.
    if (sync.along_a < cut.along_a && sync.along_b < cut.along_b)
      first.syncs.push_back(sync);
    else if (sync.along_a > cut.along_a && sync.along_b > cut.along_b)
      second.syncs.push_back({sync.along_a - cut.along_a, sync.along_b - cut.along_b});
  }
  return std::pair{std::move(first), std::move(second)};
}

}  // namespace purnel
