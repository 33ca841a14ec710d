/*
 * Searches depth-first for cuts that turn a shape into columns. A piece that fits a column is
 * done; another is cut by one candidate after the next until all parts of one cut succeed. Pieces
 * live in one map and hold their fit and their cuts, so a piece reached by several routes is not
 * worked out again until a new pass clears what no longer holds.
 */
#include "stitch/satin/cutter/search/column_search.h"

#include <algorithm>
#include <iterator>
#include <ranges>

#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// Cuts within cuts. The shortest come first, and each takes one arm off a star: one of ten arms is not cut
/// up. Nor is a net: each cut opens one of its holes.
constexpr std::size_t deepest = 7;
constexpr std::size_t cuts_per_piece = 6;

}  // namespace

// The map has to be declared before whole_, which is bound to an entry made here.
ColumnSearch::ColumnSearch(ShapePiece whole, std::size_t visits, CutterPass first_pass)
    : whole_(get_to_know(std::move(whole))), visits_(visits), pass_(first_pass) {}

std::optional<std::vector<Column>> ColumnSearch::best_cut_columns(bool allow_corner_columns) {
  if (whole_.piece.hole_count() > deepest) return std::nullopt;
  Descent descent{visits_, allow_corner_columns};
  std::optional<std::vector<Column>> best = search_piece_columns(whole_, deepest, descent);
  double least_slant = best ? mean_rung_slant(*best) : 0;
  if (best && least_slant < square_enough) return best;

  // Splits that are empty use up a turn here, unlike in search_piece_columns. Each first cut gets
  // the full number of visits again, so one costly try doesn't starve the next.
  for (std::size_t index = 0; index < cuts_per_piece; ++index) {
    const Split* split = split_by_candidate(whole_, index);
    if (!split) break;
    if (split->empty()) continue;
    descent.visits_left = visits_;
    std::optional<std::vector<Column>> columns = search_each(*split, deepest - 1, descent);
    if (!columns) continue;
    double slant = mean_rung_slant(*columns);
    if (best && !(slant < least_slant)) continue;
    best = std::move(columns);
    least_slant = slant;
  }
  return best;
}

bool ColumnSearch::has_cap_pieces() const {
  return std::ranges::any_of(pieces_ | std::views::values,
                             [](const KnownPiece& known) { return known.result && known.result->cap_piece; });
}

void ColumnSearch::start_cap_pass() {
  pass_.cap_columns = true;
  // The cuts stay; only fits marked as cap pieces are made again.
  for (KnownPiece& known : pieces_ | std::views::values)
    if (known.result && known.result->cap_piece) known.result.reset();
}

void ColumnSearch::start_wide_pass() {
  pass_.wide_search = true;
  // Candidates are built for one search width, so they and the splits made from them go together.
  // The map entries themselves stay, which keeps whole_ valid.
  for (KnownPiece& known : pieces_ | std::views::values) {
    if (known.result && known.result->one_end) known.result.reset();
    known.candidates.reset();
    known.splits.clear();
  }
}

ColumnSearch::KnownPiece& ColumnSearch::get_to_know(ShapePiece piece) {
  // The key is taken before the piece is moved from. Entries of an unordered_map keep their
  // address as it grows, which whole_ and the pointers in each Split rely on.
  PieceKey key = piece_key(piece);
  return pieces_.try_emplace(key, KnownPiece{std::move(piece)}).first->second;
}

const Column* ColumnSearch::cut_piece_column(KnownPiece& known, bool allow_corner_columns) {
  if (!known.result) known.result = fit_piece_column(known.piece, pass_, known.base, effort_);
  // A refused column stays stored, so a later search that allows corner columns needs no new fit.
  if (!known.result->column || (known.result->inner_corner_syncs && !allow_corner_columns)) return nullptr;
  return &*known.result->column;
}

/// Null after the last candidate. Indices are asked for one after another.
const ColumnSearch::Split* ColumnSearch::split_by_candidate(KnownPiece& known, std::size_t index) {
  if (index < known.splits.size()) return &known.splits[index];
  if (!effort_.allows(8 * known.piece.point_count())) return nullptr;
  if (!known.candidates) known.candidates.emplace(known.piece, pass_.wide_search, effort_);
  std::optional<CutCandidate> cut = known.candidates->next(effort_);
  if (!cut) return nullptr;

  Split split;
  for (ShapePiece& piece : split_piece(known.piece, *cut)) split.push_back(&get_to_know(std::move(piece)));
  // An empty split is stored too, which keeps the indices in step with the candidates. A deque
  // doesn't move its elements when it grows at the end, so callers can hold a split while they
  // search below it.
  return &known.splits.emplace_back(std::move(split));
}

std::optional<std::vector<Column>> ColumnSearch::search_piece_columns(KnownPiece& known, std::size_t depth,
                                                                      Descent& descent) {
  if (descent.visits_left == 0) return std::nullopt;
  // A visit is charged even when the fit of the piece is already known.
  --descent.visits_left;
  if (const Column* column = cut_piece_column(known, descent.allow_corner_columns))
    return std::vector{*column};
  if (depth == 0) return std::nullopt;

  for (std::size_t index = 0, explored = 0; explored < cuts_per_piece && descent.visits_left > 0; ++index) {
    const Split* split = split_by_candidate(known, index);
    if (!split) break;
    if (split->empty()) continue;
    // Cuts that can't be made don't count towards the limit.
    ++explored;
    if (std::optional<std::vector<Column>> columns = search_each(*split, depth - 1, descent)) return columns;
  }
  return std::nullopt;
}

std::optional<std::vector<Column>> ColumnSearch::search_each(const Split& pieces, std::size_t depth,
                                                             Descent& descent) {
  std::vector<Column> all;
  for (KnownPiece* piece : pieces) {
    std::optional<std::vector<Column>> columns = search_piece_columns(*piece, depth, descent);
    if (!columns) return std::nullopt;
    std::ranges::move(*columns, std::back_inserter(all));
  }
  return all;
}

}  // namespace purnel
