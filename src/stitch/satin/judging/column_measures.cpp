/*
 * Turns a set of columns into counts of flaws. Each measure samples the columns afresh, at a
 * spacing of its own in tenths of a millimetre, and keeps nothing between calls. The two crowding
 * counts pool the points of all columns before they count, so columns that pile up on each other
 * show as well; the other counts add up column by column. The stitches come from
 * `sew_with_default_satin`, which derives its settings from the mean that `column_width` measures.
 */
#include "stitch/satin/judging/column_measures.h"

#include <algorithm>
#include <cmath>

#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/column/width_rules.h"
#include "stitch/satin/judging/rung_counts.h"
#include "stitch/satin/sewing/satin_stitches.h"

namespace purnel {

std::size_t count_narrow_ends(std::span<const Column> columns) {
  std::size_t narrow = 0;
  for (const Column& column : columns) {
    std::vector<Rung> rungs = sample_rungs(column, 8);
    if (rungs.empty()) continue;
    // Both ends are tested, so one column can add 2. With a median width of 40, an end under 10
    // counts.
    double limit = 0.25 * median_width(rungs);
    for (const Rung& end : {rungs.front(), rungs.back()}) narrow += distance(end.a, end.b) < limit;
  }
  return narrow;
}

bool is_slice(const Ring& outline, double end) {
  // The area is held against a square on the end. For an end of 30 the limit is 180, the area of a
  // strip 30 long and 6 deep. The sign is dropped because it depends on which way round the
  // outline runs.
  return std::abs(signed_area(outline)) < 0.2 * end * end;
}

std::size_t count_slices(std::span<const Column> columns) {
  constexpr double shortest = 25;
  return static_cast<std::size_t>(std::ranges::count_if(columns, [](const Column& column) {
    const double end = std::fmax(distance(column.rail_a.front(), column.rail_b.front()),
                                 distance(column.rail_a.back(), column.rail_b.back()));
    return end >= shortest && is_slice(column_outline(column).front(), end);
  }));
}

std::size_t count_slanted_column_rungs(std::span<const Ring> rings, std::span<const Column> columns) {
  std::size_t slanted = 0;
  for (const Column& column : columns)
    slanted += count_slanted_rungs(rings, column.closed, sample_rungs(column, 3));
  return slanted;
}

std::size_t count_crowded_rung_ends(std::span<const Column> columns) {
  Polyline ends;
  for (const Column& column : columns)
    for (const Rung& rung : sample_rungs(column, 4)) ends.insert(ends.end(), {rung.a, rung.b});
  return count_crowded_points(ends);
}

std::size_t count_crowded_stitches(std::span<const Column> columns) {
  Polyline stitches;
  for (const Column& column : columns) {
    Polyline sewn = sew_with_default_satin(column);
    stitches.insert(stitches.end(), sewn.begin(), sewn.end());
  }
  return count_crowded_points(stitches);
}

ColumnWidth column_width(const Column& column) {
  std::vector<Rung> rungs = sample_rungs(column, 10);
  ColumnWidth width{.mean = mean_width(rungs)};
  for (const Rung& rung : rungs) width.widest = std::fmax(width.widest, distance(rung.a, rung.b));
  return width;
}

Polyline sew_with_default_satin(const Column& column) {
  // From tenths of a millimetre to millimetres: a mean of 35 becomes 3.5. The spacing set below is
  // in tenths again.
  double width = column_width(column).mean / 10;
  SatinSettings settings;
  settings.split_past = 70;
  settings.spacing = 4 * spacing_factor(width);
  settings.pull = 1.5;
  settings.underlay = underlay_for_width(width, 1.5);
  return satin_column(column, settings, {});
}

}  // namespace purnel
