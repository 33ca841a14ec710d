/*
 * Counts the flaws of a set of columns against the shape they fill, and compares two such scores.
 * Some counts are taken over the whole set at once, others are summed column by column, with one
 * probe of the shape serving the checks that need it.
 */
#include "stitch/satin/cutter/column_set_score.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/judging/rung_counts.h"

namespace purnel {

namespace {

/// Finer than `count_narrow_ends`, and a ring column has none.
std::size_t count_pointed_ends(const Column& column) {
  if (column.closed || column.rail_a.empty() || column.rail_b.empty()) return 0;
  // A median width of 20 makes ends under 5 count as pointed. The floor of 1 keeps the limit at
  // 0.25 or more, so an end that closes to a point counts even if the median is 0.
  double limit = 0.25 * std::fmax(median_width(sample_rungs(column, 3)), 1);
  return (distance(column.rail_a.front(), column.rail_b.front()) < limit) +
         (distance(column.rail_a.back(), column.rail_b.back()) < limit);
}

}  // namespace

ColumnSetScore column_set_score(const Shape& rings, std::span<const Column> columns) {
  ShapeProbe shape(rings);
  // Rounded to whole degrees, so 12.4 and 11.6 compare as equal.
  ColumnSetScore score{.worst_slant = to_count<std::size_t>(std::round(max_column_slant(columns))),
                       .slanted_rungs = count_slanted_column_rungs(rings, columns),
                       .rungs_outside = count_rungs_outside(shape, columns),
                       .inner_corner_rungs = count_crossing_rungs(rings, FillRule::EvenOdd, columns),
                       .crowded_stitches = count_crowded_stitches(columns)};
  for (const Column& column : columns) {
    score.rungs_along_edges += count_rungs_along_edges(shape, column);
    score.narrow_ends += count_pointed_ends(column);
  }
  return score;
}

bool is_about_as_good(const ColumnSetScore& second, const ColumnSetScore& first) {
  using Score = ColumnSetScore;
  // The slant is left out because it gets no slack. A new count has to be listed here too, or the
  // comparison passes over it.
  constexpr std::size_t Score::*counts[] = {&Score::slanted_rungs,      &Score::rungs_along_edges,
                                            &Score::rungs_outside,      &Score::narrow_ends,
                                            &Score::inner_corner_rungs, &Score::crowded_stitches};
  // With 3 in the first score a count of 5 still passes and 6 doesn't. The test is one-sided: a
  // second score that is far better passes as well.
  return second.worst_slant <= first.worst_slant &&
         std::ranges::all_of(counts, [&](auto count) { return second.*count <= first.*count + 2; });
}

}  // namespace purnel
