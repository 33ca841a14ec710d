/*
 * Reads a ring without holes as an open column, with two, one or none of its ends given. Where
 * ends are missing, candidates are gathered as trials with a width, thinned out to the narrowest,
 * and tested until one fits the piece. The searches draw on the piece's allowance through
 * `may_walk` and `may_take`; a refusal skips a candidate or gives up the search, so a missing
 * column doesn't prove that there is none.
 */
#include "stitch/satin/cutter/fitting/open_columns.h"

#include <cmath>

#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/ring_rails.h"
#include "stitch/satin/refining/auto_syncs.h"
#include "stitch/satin/refining/normal_syncs.h"

namespace purnel {

namespace {

constexpr TrialRules one_end_rules{
    .keep = 8, .steps = 24, .least_step = 1, .least_balance = least_rail_balance};
constexpr TrialRules no_end_rules{.keep = 12, .steps = 12, .least_balance = least_rail_balance};

CutRun edge_as_run(const PieceRing& ring, std::size_t edge) {
  return {edge, ring.next(edge)};
}

std::vector<TrialColumn> columns_to_caps(PieceFit& piece, CutRun cut) {
  constexpr double cap_bonus = 0.8;  // a tip's rungs shrink to nothing, which would make it the narrower one
  const PieceRing& ring = piece.ring();
  std::vector<TrialColumn> trials;
  // When a single edge closes the ring behind the cut, no edge is left to be a cap. The loop below
  // would start on `cut.start`, miss its stop and go round through the cut itself.
  if (ring.next(cut.end) == cut.start) return trials;
  // Edges that touch the cut are left out, so that both rails keep some length. In a ring of 6
  // points with the cut from 0 to 1, the edges from 2, 3 and 4 are looked at.
  for (std::size_t edge = ring.next(cut.end); ring.next(edge) != cut.start; edge = ring.next(edge)) {
    if (!is_end_cap(ring, edge) || !piece.may_walk(3)) continue;
    Column column = column_between_cuts(ring, cut, edge_as_run(ring, edge));
    // A cap column 10 wide competes as 8 with those that end in a tip.
    if (std::optional<double> width = trial_width(column, one_end_rules))
      trials.push_back({std::move(column), *width * cap_bonus});
  }
  return trials;
}

std::vector<TrialColumn> columns_to_tips(PieceFit& piece, CutRun cut) {
  constexpr double places = 200;
  Polyline arc = ring_span(piece.ring(), cut.end, cut.start);
  // An arc of 400 is divided at steps of 2, one of 100 at steps of 1: the floor keeps short arcs
  // from being cut finer than that.
  Polyline points = subdivide_polyline(arc, std::fmax(polyline_length(arc) / places, 1));
  std::size_t last = points.size() - 1;
  FoldRange every_tip{0, 0, 0, last};
  NarrowestFolds folds = narrowest_folds(points, last, {&every_tip, 1}, one_end_rules);
  // How much work the folding took is known only afterwards, so it is charged then, and a refusal
  // drops its columns.
  if (!piece.may_take(folds.work)) return {};
  return std::move(folds.columns);
}

/// Tries every two points of the ring as the column's ends.
std::optional<Column> search_pairs(PieceFit& piece) {
  constexpr double places = 96;
  const Ring& ring = piece.ring().points;
  Ring points = subdivide_ring(ring, std::fmax(ring_length(ring) / places, 1));
  if (points.size() < 8) return std::nullopt;
  FoldRange every_pair{0, points.size() - 1, 0, points.size() - 1};
  NarrowestFolds folds = narrowest_folds(twice_round(points), points.size(), {&every_pair, 1}, no_end_rules);
  if (!piece.may_take(folds.work)) return std::nullopt;
  return piece.first_that_fits(std::move(folds.columns));
}

}  // namespace

// Rail b is collected on the way back and then reversed, so that both rails start at the first
// cut. In a ring of 6 with cuts 0 to 1 and 3 to 4, rail a is 1, 2, 3 and rail b is 0, 5, 4.
Column column_between_cuts(const PieceRing& ring, CutRun first, CutRun second) {
  return {ring_span(ring, first.end, second.start),
          reversed_polyline(ring_span(ring, second.end, first.start))};
}

std::optional<Column> column_from_cut(PieceFit& piece, CutRun cut) {
  if (piece.is_plainly_too_wide() || !piece.may_walk(30)) return std::nullopt;
  std::vector<TrialColumn> trials = columns_to_caps(piece, cut);
  // Caps and tips are put together before the thinning, so that they compete for the same 8
  // places.
  for (TrialColumn& trial : columns_to_tips(piece, cut)) trials.push_back(std::move(trial));
  keep_narrowest(trials, one_end_rules.keep);
  for (TrialColumn& trial : trials) {
    // The corner syncs move the rungs, so they have to be in place before the fit is tested.
    Column column = with_corner_syncs(std::move(trial.column));
    if (piece.fits(column)) return column;
  }
  return std::nullopt;
}

Column squared_by_normals(PieceFit& piece, Column column) {
  if (!piece.may_walk(30)) return column;
  Column squared{column.rail_a, column.rail_b, normal_sync_pairs(column)};
  // The gain has to be more than a degree: from 12 to 11 the column stays as it was. A refused
  // allowance or a squared column that doesn't fit also leaves it unchanged.
  bool is_better = piece.fits(squared) && mean_rung_slant({&column, 1}) > mean_rung_slant({&squared, 1}) + 1;
  return is_better ? squared : column;
}

std::optional<Column> base_column(PieceFit& piece) {
  if (piece.is_plainly_too_wide() || !piece.may_take(60'000)) return std::nullopt;
  std::optional<Column> halved = split_ring_into_rails(piece.ring().points, false);
  // The pair search runs only when halving the ring gives no column that fits.
  return halved && piece.fits(*halved) ? halved : search_pairs(piece);
}

std::optional<Column> cap_to_cap_column(PieceFit& piece) {
  if (piece.is_plainly_too_wide()) return std::nullopt;
  const PieceRing& ring = piece.ring();
  std::vector<std::size_t> caps = end_cap_edges(ring);
  std::vector<TrialColumn> trials;
  for (std::size_t first : caps) {
    for (std::size_t second : caps) {
      // Takes each pair of caps once, in rising order, and skips edges that share a point. In a
      // ring of 8, edge 0 pairs with 2 to 6 at most, since edge 7 ends where edge 0 starts.
      if (second < first + 2 || second - first > ring.size() - 2) continue;
      // A refusal here gives up the trials gathered so far as well, while one further down skips
      // just this pair.
      if (!piece.may_walk(2)) return std::nullopt;
      // The points on either side: edges 0 and 4 in a ring of 10 leave 4 on rail a and 6 on rail
      // b. Seen from the second cap the sides change places, hence the swapped arguments below.
      std::size_t points_a = second - first, points_b = ring.size() - points_a;
      if (!is_square_end(ring, first, points_a, points_b) || !is_square_end(ring, second, points_b, points_a))
        continue;
      Column column = column_between_cuts(ring, edge_as_run(ring, first), edge_as_run(ring, second));
      // The width is tried before the larger allowance is asked for, so hopeless pairs cost
      // little.
      if (!trial_width(column, no_end_rules) || !piece.may_walk(150)) continue;

      column = add_auto_syncs(with_corner_syncs(std::move(column)));
      // Measured again, because the added syncs change how the rungs lie.
      double width = trial_width(column, no_end_rules).value();
      trials.push_back({std::move(column), width});
    }
  }
  keep_narrowest(trials, no_end_rules.keep);
  return piece.first_that_fits(std::move(trials));
}

}  // namespace purnel
