#include "design/satin/shape_columns.h"

#include <cmath>
#include <optional>

#include "base/numbers.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/rails/ring_rails.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/refining/auto_syncs.h"
#include "stitch/satin/refining/corner_ends.h"
#include "stitch/satin/refining/refine_columns.h"

namespace purnel {

namespace {

/// Narrow shapes whose rungs came out too long branch: making them narrower wouldn't help.
bool is_narrow(const Shape& rings) {
  double area = 0, perimeter = 0;
  for (std::size_t i = 0; i < rings.size(); ++i) {
    area += std::abs(signed_area(rings[i])) * (i == 0 ? 1 : -1);
    perimeter += ring_length(rings[i]);
  }
  return 2 * area / std::fmax(perimeter, 1) < 50;
}

std::string reason_text(const ColumnRefusal& refusal, const Shape& rings) {
  if (refusal.reason == ColumnRefusal::Reason::SeveralHoles)
    return "has more than one hole, too many for one satin column";
  if (refusal.reason == ColumnRefusal::Reason::TooWide && !is_narrow(rings))
    return "is " + fixed_text(refusal.width / 10, 1) + " mm wide; satin stitches over " +
           fixed_text(widest_column / 10, 0) + " mm snag. Narrow it, or use Fill";
  return "branches or bends too much for satin; split it into simple strokes, or use Fill";
}

/// Ways to tie the rails of a column that was read off the shape's outline.
std::vector<Column> tied(const Column& column, const ShapeProbe& shape) {
  // The ends of a bent column can only be mended once its rails are tied. After that they may be tied better.
  Column mended = refine_columns(add_auto_syncs(column), shape, true);
  Column anew = mended;
  anew.syncs.clear();
  return {refine_columns(column, shape, true), add_auto_syncs(anew), mended};
}

/// The column that suits the shape with its rungs most square to it; of equal ones the first.
std::optional<Column> squarest(const std::vector<Column>& columns, const ShapeProbe& shape) {
  const Column* best = nullptr;
  double least = 0;
  for (const Column& column : columns) {
    double slant = mean_rung_slant({&column, 1});
    if ((best && !(slant < least)) || !column_acceptable(shape, column)) continue;
    best = &column;
    least = slant;
  }
  return best ? std::optional(*best) : std::nullopt;
}

/// A column between two ends of the outline.
std::optional<Column> open_column(const Ring& outline, const ShapeProbe& shape) {
  for (bool convex_first : {true, false}) {
    if (!convex_first && !is_convex(outline)) break;  // it would be the same split
    std::optional<Column> split = split_ring_into_rails(outline, convex_first);
    if (!split) break;
    for (const Column& column : {ends_in_corners(*split), *split})
      if (std::optional<Column> best = squarest(tied(column, shape), shape)) return best;
  }
  return std::nullopt;
}

}  // namespace

std::variant<std::vector<Column>, std::string> shape_columns(const Shape& rings) {
  std::variant<Column, ColumnRefusal> single = single_column(rings);
  const Column* whole = std::get_if<Column>(&single);
  ShapeProbe shape(rings);
  if (whole && whole->closed) return std::vector{refine_columns(*whole, shape, true)};
  if (rings.size() == 1) {
    if (std::optional<Column> column = open_column(rings[0], shape)) return std::vector{*std::move(column)};
  }
  return reason_text(whole ? ColumnRefusal{} : std::get<ColumnRefusal>(single), rings);
}

}  // namespace purnel
