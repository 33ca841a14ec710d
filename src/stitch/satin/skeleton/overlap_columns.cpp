/*
 * Tries to cover a shape with overlapping columns: the skeleton's centre lines are split at
 * corners, each piece becomes a column by itself, and only the whole set is judged. A set that
 * leaves the shape or fails to cover it is refused entirely.
 */
#include "stitch/satin/skeleton/overlap_columns.h"

#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/skeleton/overlap/corner_pieces.h"
#include "stitch/satin/skeleton/overlap/coverage.h"
#include "stitch/satin/skeleton/overlap/piece_column.h"

namespace purnel {

namespace {

// A piece that yields no column is passed over here. Whether its area is missed is for the
// coverage test in `overlap_columns` to find.
std::vector<Column> corner_piece_columns(const Skeleton& skeleton, const SkeletonBranches& branches,
                                         const Boundary& boundary) {
  std::vector<Column> columns;
  for (const BranchCentreline& line : branch_centrelines(skeleton, branches.end_links)) {
    for (const BranchCentreline& piece : corner_pieces(line, boundary))
      if (std::optional<Column> column = piece_column(boundary, branches.cuts, piece))
        columns.push_back(*std::move(column));
  }
  return columns;
}

}  // namespace

std::optional<std::vector<Column>> overlap_columns(std::span<const Ring> rings) {
  constexpr std::size_t most_rungs_outside = 1;
  std::optional<Skeleton> skeleton = build_skeleton(rings);
  if (!skeleton) return std::nullopt;
  std::optional<SkeletonBranches> branches =
      skeleton_branches(*skeleton, {.recut_corners = true, .leaf_links_through = true});
  if (!branches) return std::nullopt;

  Boundary boundary(skeleton->rings);
  std::vector<Column> columns = corner_piece_columns(*skeleton, *branches, boundary);
  // The allowance is for all columns together: two columns with one rung outside each are already
  // too many.
  std::size_t outside = 0;
  for (const Column& column : columns) outside += count_rungs_outside(boundary.probe(), column);
  if (columns.empty() || outside > most_rungs_outside || !columns_cover_shape(skeleton->rings, columns))
    return std::nullopt;
  return columns;
}

}  // namespace purnel
