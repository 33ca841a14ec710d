#include "design/satin/shape_columns.h"

#include <optional>
#include <utility>

#include "base/numbers.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/cutter/column_set_score.h"
#include "stitch/satin/cutter/cut_into_columns.h"
#include "stitch/satin/cutter/merge_columns.h"
#include "stitch/satin/cutter/rework_ends.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/judging/widest_disc.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/refining/corner_ends.h"
#include "stitch/satin/refining/refine_columns.h"
#include "stitch/satin/skeleton/chordal_axis/chordal_axis_columns.h"
#include "stitch/satin/skeleton/overlap_columns.h"

namespace purnel {

namespace {

using Columns = std::vector<Column>;

/// Cutting a ring costs joins: it has to bring the slant below this share.
constexpr double slant_share_worth_cutting = 0.7;

std::optional<Columns> along_chordal_axis(const Shape& rings, const ShapeProbe& shape, bool strict) {
  std::optional<Columns> columns = chordal_axis_columns(rings, strict);
  if (!columns) return std::nullopt;
  for (Column& column : *columns) column = resynced_in_place(std::move(column), shape);
  return columns;
}

/// The better of the cutter's answers. `slant_to_beat` is that of a ring column which would do as well.
std::optional<Columns> cut_up(const Shape& rings, const ShapeProbe& shape,
                              std::optional<double> slant_to_beat) {
  auto is_worth_it = [&](const Columns& columns) {
    return !slant_to_beat || mean_rung_slant(columns) < slant_share_worth_cutting * *slant_to_beat;
  };
  std::optional<CutColumns> cut = cut_into_columns(rings);
  if (!cut || !is_worth_it(cut->primary)) return std::nullopt;
  Columns first = rework_column_ends(shape, cut->primary);
  if (!cut->secondary || !is_worth_it(*cut->secondary)) return first;
  Columns second = rework_column_ends(shape, *cut->secondary);
  return is_about_as_good(column_set_score(rings, second), column_set_score(rings, first)) ? second : first;
}

NoSatin explained(ColumnRefusal refusal, const Shape& rings) {
  if (refusal == ColumnRefusal::SeveralHoles)
    return {"has more than one hole, too many for one satin column; cut it into simple strokes"};
  // A narrow shape whose rungs came out too long branches: making it narrower wouldn't help.
  constexpr double narrow = 50;
  bool is_too_wide = refusal == ColumnRefusal::TooWide && !(band_width(rings) < narrow);
  // The rungs don't tell its width: they may run from one arm to another.
  if (double width = is_too_wide ? widest_disc(rings) : 0; width > widest_column)
    return {"is " + fixed_text(width / 10, 1) + " mm wide; satin stitches over " +
                fixed_text(widest_column / 10, 0) + " mm snag. Narrow it",
            is_too_wide};
  return {"branches or bends too much for satin; cut it into simple strokes", is_too_wide};
}

/// The one column of a whole shape, ready to sew. None for an open one that doesn't suit the shape: it would
/// sew across the gaps between its arms.
std::optional<Column> finished(const Column& whole, const ShapeProbe& shape) {
  // Rails that part in the middle of a flat end would pile stitches up on it, and slant all others.
  Column refined = refine_columns(ends_in_corners(whole), shape, true);
  if (whole.closed || column_acceptable(shape, refined)) return refined;
  if (column_acceptable(shape, whole)) return refine_columns(whole, shape, true);
  // The short rungs towards the ends of a dot pass for bridges over gaps, though none of them leaves it.
  if (count_rungs_outside(shape, refined) == 0 && !rungs_cross(refined)) return refined;
  return std::nullopt;
}

ShapeColumns whole_or_cut(const Shape& rings, const ShapeProbe& shape, bool may_merge) {
  std::variant<Column, ColumnRefusal> single = single_column(rings);
  const Column* whole = std::get_if<Column>(&single);
  std::optional<double> bad_slant;
  if (whole && whole->closed) {
    if (double slant = mean_rung_slant({whole, 1}); slant > most_ring_slant) bad_slant = slant;
  }
  if (!whole || bad_slant || !column_acceptable(shape, *whole)) {
    if (std::optional<Columns> columns = cut_up(rings, shape, bad_slant)) {
      std::optional<Column> merged = may_merge ? merge_into_one_column(rings, *columns) : std::nullopt;
      return merged ? Columns{*std::move(merged)} : *std::move(columns);
    }
  }
  if (!whole) return explained(std::get<ColumnRefusal>(single), rings);
  if (std::optional<Column> column = finished(*whole, shape)) return Columns{*std::move(column)};
  return explained(ColumnRefusal::NoColumn, rings);
}

}  // namespace

ShapeColumns shape_columns(const Shape& rings, ColumnMethod method) {
  ShapeProbe shape(rings);
  std::optional<Columns> columns;
  if (method == ColumnMethod::Overlap)
    columns = overlap_columns(rings);
  else if (method != ColumnMethod::Cut)
    columns = along_chordal_axis(rings, shape, method == ColumnMethod::ChordalAxis);
  if (columns) return *std::move(columns);
  if (method == ColumnMethod::MitredOnly) return NoSatin{};
  return whole_or_cut(rings, shape, method == ColumnMethod::Cut || method == ColumnMethod::Overlap);
}

}  // namespace purnel
