/*
 * Derives columns from a shape's skeleton under several settings. The main one, with corners
 * recut, comes first and, if a corner was in fact recut, is compared with the plain one; only if
 * this gives nothing do the fallbacks run in turn. When they all fail and a cut was pinched, the
 * whole sequence runs once more without pinching.
 */
#include "stitch/satin/cutter/search/skeleton_alternative.h"

#include "stitch/satin/column/rungs.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/skeleton/skeleton_columns.h"

namespace purnel {

namespace {

struct VariantOptions {
  bool recut_corners = false;
  bool snap_to_corners = false;
  bool cut_corners = false;
};

// In order of preference, as the first to give columns is taken. These are the six combinations
// that snap to corners, cut corners or do both; recutting alone is tried before them.
constexpr VariantOptions fallbacks[] = {{true, true, false},  {false, true, false}, {true, false, true},
                                        {false, false, true}, {true, true, true},   {false, true, true}};

struct Variant {
  std::vector<Column> columns;  // empty when it came to nothing
  bool corner_recut = false;
  bool pinched = false;
};

Variant skeleton_columns_variant(const Skeleton& skeleton, bool pinch, VariantOptions options) {
  std::optional<SkeletonBranches> branches =
      skeleton_branches(skeleton, {.recut_corners = options.recut_corners,
                                   .snap_to_corners = options.snap_to_corners,
                                   .pinch_cuts = pinch});
  if (!branches) return {};
  std::optional<std::vector<Column>> columns = skeleton_columns(
      skeleton.rings, branch_centrelines(skeleton, branches->end_links), branches->cuts, options.cut_corners);
  // Both flags come from the branches, so they are passed on even when no columns came of them.
  return {std::move(columns).value_or(std::vector<Column>{}), branches->corner_recut, branches->pinched};
}

bool is_better_without_recut(const ShapeProbe& shape, const Variant& plain, const Variant& recut) {
  if (plain.columns.empty() || recut.columns.empty()) return recut.columns.empty();
  // With a plain slant of 4°, the recut columns lose above 1.25 * 4 + 1 = 6°.
  return count_rungs_outside(shape, plain.columns) < count_rungs_outside(shape, recut.columns) ||
         mean_rung_slant(recut.columns) > 1.25 * mean_rung_slant(plain.columns) + 1;
}

struct BestColumns {
  std::optional<SkeletonAlternative> alternative;
  bool pinched = false;
};

BestColumns best_skeleton_columns(const Skeleton& skeleton, const ShapeProbe& shape, bool pinch) {
  Variant best = skeleton_columns_variant(skeleton, pinch, {.recut_corners = true});
  if (best.corner_recut) {
    Variant plain = skeleton_columns_variant(skeleton, pinch, {});
    // Only the columns are taken over; the pinched flag still tells of the first variant.
    if (is_better_without_recut(shape, plain, best)) best.columns = std::move(plain.columns);
  }
  if (!best.columns.empty()) return {SkeletonAlternative{std::move(best.columns), false}, best.pinched};

  for (VariantOptions options : fallbacks) {
    Variant variant = skeleton_columns_variant(skeleton, pinch, options);
    if (!variant.columns.empty())
      return {SkeletonAlternative{std::move(variant.columns), true}, best.pinched};
  }
  return {std::nullopt, best.pinched};
}

}  // namespace

std::optional<SkeletonAlternative> skeleton_alternative(const Shape& rings, const ShapeProbe& shape) {
  std::optional<Skeleton> skeleton = build_skeleton(rings);
  if (!skeleton) return std::nullopt;
  BestColumns best = best_skeleton_columns(*skeleton, shape, true);
  if (!best.alternative && best.pinched) best = best_skeleton_columns(*skeleton, shape, false);
  // A plain return would copy here, since this is a member of a local and not the local itself.
  return std::move(best.alternative);
}

}  // namespace purnel
