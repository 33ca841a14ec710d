/*
 * Weighs columns that come from cutting against those along the skeleton. Cut columns that are
 * square enough win at once. The skeleton is worked out only after that and kept in
 * ShapeAlternatives, so later calls with the same object reuse it.
 */
#include "stitch/satin/cutter/search/choose_columns.h"

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_quality.h"

namespace purnel {

const std::optional<SkeletonAlternative>& ShapeAlternatives::lazy_skeleton_columns() {
  if (!has_tried_skeleton_) skeleton_ = skeleton_alternative(rings_, shape_);
  // A flag of its own, because an empty skeleton_ can also mean an attempt that failed and need
  // not be repeated.
  has_tried_skeleton_ = true;
  return skeleton_;
}

std::optional<std::vector<Column>> choose_columns(ColumnSearch& search, ShapeAlternatives& alternatives) {
  std::optional<std::vector<Column>> cut = search.best_cut_columns(false);
  if (cut && mean_rung_slant(*cut) < square_enough) return cut;

  const std::optional<SkeletonAlternative>& skeleton = alternatives.lazy_skeleton_columns();
  if (!skeleton) return cut ? cut : search.best_cut_columns(true);
  // One rung more may be outside: the rails of these columns can bridge a notch of the outline.
  auto stays_inside_as_well_as = [&](const std::vector<Column>& other) {
    return count_rungs_outside(alternatives.shape(), skeleton->columns) <=
           count_rungs_outside(alternatives.shape(), other) + 1;
  };

  if (cut) {
    // Cut columns with a mean slant of 10° give way only to a skeleton under 7°.
    bool is_squarer = mean_rung_slant(skeleton->columns) < 0.7 * mean_rung_slant(*cut);
    return is_squarer && stays_inside_as_well_as(*cut) ? skeleton->columns : *cut;
  }
  if (!skeleton->from_fallback) return skeleton->columns;
  std::optional<std::vector<Column>> round_corners = search.best_cut_columns(true);
  return !round_corners || stays_inside_as_well_as(*round_corners) ? skeleton->columns : *round_corners;
}

}  // namespace purnel
