/*
 * Turns a shape into satin columns by searching for cuts, in one or two runs. A run makes up to
 * three passes over one search: a plain one, one with caps that may replace its result, and a wide
 * one that may yield the secondary columns. If the primary columns of the first run hold slices, a
 * second run avoids them and wins only with fewer. Both runs share the same alternatives.
 */
#include "stitch/satin/cutter/cut_into_columns.h"

#include <algorithm>
#include <variant>

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/cutter/search/choose_columns.h"
#include "stitch/satin/cutter/square_joins.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/judging/interior_grid.h"
#include "stitch/satin/judging/rung_counts.h"
#include "stitch/satin/rails/single_column.h"

namespace purnel {

namespace {

using Columns = std::vector<Column>;

/// A shape that can be sewn as a ring, however slanted, isn't worth a long search.
std::size_t visits_for(const ShapePiece& whole, const Shape& rings) {
  constexpr std::size_t short_search = 60, long_search = 600;
  // The hole count is tested first, so that the attempt at a single column is made only for shapes
  // with exactly one hole.
  bool is_ring = whole.hole_count() == 1 && std::holds_alternative<Column>(single_column(rings));
  return is_ring ? short_search : long_search;
}

// Caps have to earn their place: at least a degree less slant on average, no worse worst column,
// and a gain in rungs outside or narrow ends without a loss in the other. The grid, which can have
// millions of cells, is built only once all of that holds.
bool are_caps_better(const Shape& rings, const ShapeProbe& shape, const Columns& capped,
                     const Columns& first) {
  // Written as a negation, so that a slant that is NaN refuses the caps too.
  if (!(mean_rung_slant(first) >= mean_rung_slant(capped) + 1)) return false;
  if (!(max_column_slant(capped) <= max_column_slant(first))) return false;

  std::size_t outside = count_rungs_outside(shape, capped), outside_first = count_rungs_outside(shape, first);
  std::size_t narrow = count_narrow_ends(capped), narrow_first = count_narrow_ends(first);
  if (outside > outside_first || narrow > narrow_first) return false;
  // Less slant alone isn't enough: with both counts equal the first columns stay.
  if (outside == outside_first && narrow == narrow_first) return false;

  InteriorGrid grid(rings);
  return grid.count_uncovered_cells(capped) <= grid.count_uncovered_cells(first) &&
         count_crowded_rung_ends(capped) <= count_crowded_rung_ends(first);
}

bool is_worth_offering(const Shape& rings, const ShapeProbe& shape, const Columns& squared,
                       const Columns& primary) {
  double slant = mean_rung_slant(squared), slant_primary = mean_rung_slant(primary);
  if (!(slant <= slant_primary)) return false;
  // It has to gain a degree, on average or in its worst column.
  double gain_needed = slant + 1 > slant_primary ? 1 : 0;
  // With a mean of 20 and a worst column of 30 in the primary, a squared mean of 19 may keep the
  // 30, while one of 19.5 needs a worst column of 29 or less.
  if (!(max_column_slant(primary) >= max_column_slant(squared) + gain_needed)) return false;

  if (count_narrow_ends(squared) > count_narrow_ends(primary)) return false;
  if (count_rungs_outside(shape, squared) > count_rungs_outside(shape, primary)) return false;
  InteriorGrid grid(rings);
  return grid.count_uncovered_cells_sewn(squared) <= grid.count_uncovered_cells_sewn(primary) &&
         count_crossing_rungs(rings, FillRule::EvenOdd, squared) <=
             count_crossing_rungs(rings, FillRule::EvenOdd, primary) &&
         count_slanted_column_rungs(rings, squared) <= count_slanted_column_rungs(rings, primary);
}

std::optional<CutColumns> alone(std::optional<Columns> columns) {
  if (!columns) return std::nullopt;
  return CutColumns{*std::move(columns), std::nullopt};
}

std::optional<CutColumns> search_cuts(const Shape& rings, const ShapePiece& whole,
                                      ShapeAlternatives& alternatives, CutterPass first_pass) {
  ColumnSearch search(whole, visits_for(whole, rings), first_pass);
  const ShapeProbe& shape = alternatives.shape();

  std::optional<Columns> first = choose_columns(search, alternatives);
  // Asked after the first pass, and before the search is switched to the next one. Without such
  // pieces the cap pass and the wide pass are both skipped.
  if (!search.has_cap_pieces()) return alone(first);

  search.start_cap_pass();
  std::optional<Columns> capped = choose_columns(search, alternatives);
  if (!capped) return alone(first);
  // With no first result to weigh the caps against, they are held to a fixed standard: not one
  // rung outside the shape.
  if (!first) return count_rungs_outside(shape, *capped) == 0 ? alone(capped) : std::nullopt;
  // A reference into one of the two results, so neither may be changed or moved from until the
  // return.
  Columns& primary = are_caps_better(rings, shape, *capped, *first) ? *capped : *first;

  search.start_wide_pass();
  std::optional<Columns> squared = choose_columns(search, alternatives);
  // The ends are squared before the columns are judged, since what is offered has to be weighed as
  // it will be handed out.
  if (squared) squared = square_join_ends(rings, shape, *std::move(squared));
  if (squared && !is_worth_offering(rings, shape, *squared, primary)) squared.reset();
  return CutColumns{std::move(primary), std::move(squared)};
}

}  // namespace

std::optional<CutColumns> cut_into_columns(const Shape& rings) {
  if (!std::ranges::all_of(rings, [](const Ring& ring) { return is_sewable(ring); })) return std::nullopt;
  std::optional<ShapePiece> whole = whole_piece(rings);
  if (!whole) return std::nullopt;
  ShapeAlternatives alternatives(rings);
  std::optional<CutColumns> cut = search_cuts(rings, *whole, alternatives, {});
  // A first run that found nothing counts as free of slices, so it ends here without a second run.
  const std::size_t slices = cut ? count_slices(cut->primary) : 0;
  if (slices == 0) return cut;

  // Not from the start: cuts that avoid slices are often worse where the first ones leave none.
  std::optional<CutColumns> across = search_cuts(rings, *whole, alternatives, {.no_slices = true});
  // With equally many slices the first run's cut stays.
  return across && count_slices(across->primary) < slices ? across : cut;
}

}  // namespace purnel
