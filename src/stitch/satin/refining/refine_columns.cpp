/*
 * Tries changes on a column and keeps each one only if the result compares well with what it came
 * from. Mending the ends comes first, and automatic sync pairs are then added to whichever column
 * that step chose, so the second comparison is against the first step's result. Ends are compared
 * as rungs, start with start and end with end, so two columns must run the same way to match.
 */
#include "stitch/satin/refining/refine_columns.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <optional>
#include <vector>

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/refining/auto_syncs.h"
#include "stitch/satin/refining/resync.h"

namespace purnel {

namespace {

constexpr double same_end = 1e-6;

Rung start_of(const Column& column) {
  return {column.rail_a.front(), column.rail_b.front()};
}

Rung end_of(const Column& column) {
  return {column.rail_a.back(), column.rail_b.back()};
}

bool has_moved(const Rung& from, const Rung& to) {
  return distance(from.a, to.a) > same_end || distance(from.b, to.b) > same_end;
}

// An end that hasn't moved doesn't count, even if it was inside the shape from the beginning.
bool moved_inside(const ShapeProbe& shape, const Rung& from, const Rung& to) {
  return has_moved(from, to) && inside_with_margin(shape, to);
}

Column with_mended_ends(const Column& column, const ShapeProbe& shape, bool skip_end_check) {
  std::optional<Column> mended = resync_column(column, shape);
  if (!mended || !column_at_least_as_good(shape, *mended, column)) return column;
  // One end that has moved inside is enough to give up the whole mending, the other end's
  // included.
  if (!skip_end_check && (moved_inside(shape, end_of(column), end_of(*mended)) ||
                          moved_inside(shape, start_of(column), start_of(*mended))))
    return column;
  return *std::move(mended);
}

/// How much of its way the column goes along its rungs and not across them: 0 when all are square to it.
double lean_of(const Column& column) {
  std::vector<Rung> rungs = sample_rungs(column, 4);
  double along_rungs = 0, way = 0;
  for (std::size_t i = 1; i + 1 < rungs.size(); ++i) {
    // The way is taken between the neighbours on both sides, so the first and last rungs are never
    // judged themselves. If the middle moves 10 and 2 of that is along the rung, the lean is 0.2.
    Point step = middle(rungs[i + 1]) - middle(rungs[i - 1]);
    // Without the absolute value, rungs that slant to opposite sides would cancel out.
    along_rungs += std::abs(dot(step, unit(rungs[i].b - rungs[i].a)));
    way += length(step);
  }
  return way > 0 ? along_rungs / way : 0;
}

/// Automatic sync pairs are there to square the rungs of bent columns. In round ends and dots, where every
/// normal meets in the middle, they would slant rungs that are square already.
bool is_improvement(const ShapeProbe& shape, const Column& synced, const Column& column) {
  std::size_t outside = count_rungs_outside(shape, synced),
              outside_before = count_rungs_outside(shape, column);
  // Rungs outside the shape outweigh any lean; the lean only breaks a tie. From a lean of 0.05 a
  // change to 0.055 still passes, one to 0.07 doesn't.
  if (outside != outside_before) return outside < outside_before;
  return lean_of(synced) <= lean_of(column) + 0.01;
}

}  // namespace

Column refine_columns(const Column& column, const ShapeProbe& shape, bool skip_end_check) {
  Column chosen = with_mended_ends(column, shape, skip_end_check);
  Column synced = add_auto_syncs(chosen);
  return is_improvement(shape, synced, chosen) ? synced : chosen;
}

bool columns_share_ends(const Column& column, const Column& other) {
  std::vector<Rung> rungs = sample_rungs(column, 3);
  if (rungs.empty() || other.rail_a.empty() || other.rail_b.empty()) return false;
  // With a median width of 20, an end narrower than 5 counts as a point and may differ. Only the
  // ends of `column` are measured for this, so swapping the arguments can change the answer.
  double pointed = 0.25 * median_width(rungs);
  auto shares = [pointed](const Rung& own, const Rung& others) {
    return !has_moved(own, others) || distance(own.a, own.b) < pointed;
  };
  return shares(start_of(column), start_of(other)) && shares(end_of(column), end_of(other));
}

Column resynced_in_place(Column column, const ShapeProbe& shape) {
  std::optional<Column> mended = resync_column(column, shape);
  // Stricter than in `refine_columns`: an end that isn't pointed may not move at all, whether
  // inwards or outwards.
  if (mended && column_at_least_as_good(shape, *mended, column) && columns_share_ends(column, *mended))
    return *std::move(mended);
  return column;
}

bool inside_with_margin(const ShapeProbe& shape, const Rung& rung) {
  constexpr double margin = 1;
  return std::ranges::all_of(quarter_points(rung), [&](Point point) {
    return shape.contains(point) && shape.distance_to_edge(point) > margin;
  });
}

}  // namespace purnel
