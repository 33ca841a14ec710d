/*
 * Chooses how a piece is read as a column, by its holes and its cut ends. One with a hole can only
 * be a ring column; one without is read as an open column by its none, one or two cut ends. An
 * open column then gets its corner syncs and has to fit with them in place. The slot carries the
 * base column from one call to the next, so it must go with the same piece.
 */
#include "stitch/satin/cutter/fitting/piece_column.h"

#include <algorithm>
#include <variant>

#include "geom/polyline.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/cutter/fitting/open_columns.h"
#include "stitch/satin/judging/column_measures.h"
#include "stitch/satin/rails/single_column.h"
#include "stitch/satin/refining/auto_syncs.h"
#include "stitch/satin/refining/normal_syncs.h"

namespace purnel {

namespace {

bool has_two_square_caps(const PieceRing& ring) {
  // No pair of caps is chosen yet, so the size of the whole ring stands in for the number of
  // points on both sides.
  auto is_square = [&ring](std::size_t edge) { return is_square_end(ring, edge, ring.size(), ring.size()); };
  return std::ranges::count_if(end_cap_edges(ring), is_square) >= 2;
}

/// A base column gets more sync pairs later on: it is judged as it will be then.
bool is_much_squarer(const Column& capped, const Column& base) {
  Column synced = add_auto_syncs(with_corner_syncs(base));
  // Against a base that slants 20 degrees, the capped column has to stay below 14.
  return mean_rung_slant({&capped, 1}) < 0.7 * mean_rung_slant({&synced, 1});
}

PieceResult column_without_cut_ends(PieceFit& piece, CutterPass pass, BaseSlot& slot) {
  // Worked out on the first call and kept for later passes. That there is no base column is
  // remembered too, so a failed search isn't repeated.
  if (!slot.is_known) slot = {true, base_column(piece)};
  PieceResult result{slot.base};
  if (count_cut_stretches(piece.ring()) > 1) return result;

  if (!pass.cap_columns) {
    // This pass just notes that caps are worth a try; the column between them is built in a pass
    // with `cap_columns` set.
    result.cap_piece = has_two_square_caps(piece.ring());
  } else if (std::optional<Column> capped = cap_to_cap_column(piece)) {
    // Without a base column any capped one that fits will do.
    if (!slot.base || is_much_squarer(*capped, *slot.base)) result.column = std::move(capped);
  }
  return result;
}

PieceResult column_with_one_cut_end(PieceFit& piece, CutRun cut, CutterPass pass) {
  const Ring& outline = piece.ring().points;
  // Needs no more than the outline and the length of the cut, so a slice is turned down before
  // work goes into fitting it.
  if (pass.no_slices && is_slice(outline, distance(outline[cut.start], outline[cut.end]))) return {};
  std::optional<Column> column = column_from_cut(piece, cut);
  if (!column) return {};
  if (pass.wide_search) column = squared_by_normals(piece, *std::move(column));
  return {.column = std::move(column), .one_end = true};
}

bool has_inner_corner_syncs(const Column& column) {
  constexpr double off_end = 4;
  double length_a = polyline_length(column.rail_a), length_b = polyline_length(column.rail_b);
  // One pair is enough, but it has to be clear of both ends on both rails. On rails 50 long,
  // places between 4 and 46 count and the limits themselves don't.
  return std::ranges::any_of(corner_sync_pairs(column), [&](SyncPair pair) {
    return pair.along_a > off_end && pair.along_a < length_a - off_end && pair.along_b > off_end &&
           pair.along_b < length_b - off_end;
  });
}

PieceResult piece_open_column(const PieceRing& ring, CutterPass pass, BaseSlot& slot, Effort& effort) {
  std::vector<CutRun> ends = cut_ends(ring);
  // A column has two ends, so a third cut would have to lie on its side.
  if (ends.size() > 2) return {};
  PieceFit piece(ring, effort);
  // Between two cuts there is nothing to search for: the column is laid from one to the other, and
  // the test below is the first that it has to pass.
  PieceResult result = ends.empty()       ? column_without_cut_ends(piece, pass, slot)
                       : ends.size() == 1 ? column_with_one_cut_end(piece, ends[0], pass)
                                          : PieceResult{column_between_cuts(ring, ends[0], ends[1])};
  if (!result.column) return result;

  result.column = with_corner_syncs(*std::move(result.column));
  // Tested with the corner syncs in, even if it fitted before, since they change the rungs. On
  // failure the column is dropped, but the rest of the result, such as `cap_piece`, is still
  // returned.
  if (piece.fits(*result.column))
    result.inner_corner_syncs = has_inner_corner_syncs(*result.column);
  else
    result.column.reset();
  return result;
}

/// A ring column can only be the whole shape: a cut would have to end on its side.
std::optional<Column> ring_column(const ShapePiece& piece) {
  for (const PieceRing& ring : piece.rings)
    if (std::ranges::count(ring.cut_flags, 1) > 0) return std::nullopt;
  std::variant<Column, ColumnRefusal> single = single_column(piece_rings(piece));
  Column* column = std::get_if<Column>(&single);
  // The slant limit is inclusive, and the negation refuses a NaN as well.
  if (!column || !(mean_rung_slant({column, 1}) <= most_ring_slant)) return std::nullopt;
  return std::move(*column);
}

}  // namespace

PieceResult fit_piece_column(const ShapePiece& piece, CutterPass pass, BaseSlot& slot, Effort& effort) {
  // Holes are tested first, so a piece with two or more asks for no effort. One of 100 points asks
  // for 6000.
  if (piece.hole_count() > 1 || !effort.allows(2000 + 40 * piece.point_count())) return {};
  if (piece.hole_count() == 1) return {ring_column(piece)};
  return piece_open_column(piece.outer(), pass, slot, effort);
}

}  // namespace purnel
