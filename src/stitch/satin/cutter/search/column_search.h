#pragma once

#include <cstddef>
#include <deque>
#include <optional>
#include <unordered_map>
#include <vector>

#include "stitch/satin/cutter/fitting/piece_column.h"
#include "stitch/satin/cutter/pieces/cut_candidates.h"

namespace purnel {

/// A mean slant of less than this, in degrees, is as good as none: nothing better is looked for.
inline constexpr double square_enough = 3;

/// Looks for cuts that leave nothing of one shape but columns.
///
/// Many orders of cutting lead to the same pieces, and so do the later passes. What has been found out about
/// a piece is therefore kept for as long as it holds.
class ColumnSearch {
 public:
  /// One descent into the cuts makes at most `visits` visits to pieces.
  ColumnSearch(ShapePiece whole, std::size_t visits, CutterPass first_pass);

  /// The first columns that are found if they are square enough, else the squarest of several tries. With
  /// `allow_corner_columns` a column may go round a sharp corner.
  std::optional<std::vector<Column>> best_cut_columns(bool allow_corner_columns);

  /// Whether going on to `start_cap_pass` can change anything.
  bool has_cap_pieces() const;

  void start_cap_pass();
  void start_wide_pass();

 private:
  struct KnownPiece;

  /// What a cut leaves; nothing when it can't be made.
  using Split = std::vector<KnownPiece*>;

  struct KnownPiece {
    ShapePiece piece;
    std::optional<PieceResult> result = {};
    BaseSlot base = {};
    std::optional<CutCandidates> candidates = {};
    std::deque<Split> splits = {};  // by the first few candidates
  };

  struct Descent {
    std::size_t visits_left = 0;
    bool allow_corner_columns = false;
  };

  KnownPiece& get_to_know(ShapePiece piece);
  const Column* cut_piece_column(KnownPiece& known, bool allow_corner_columns);
  const Split* split_by_candidate(KnownPiece& known, std::size_t index);
  std::optional<std::vector<Column>> search_piece_columns(KnownPiece& known, std::size_t depth,
                                                          Descent& descent);
  std::optional<std::vector<Column>> search_each(const Split& pieces, std::size_t depth, Descent& descent);

  std::unordered_map<PieceKey, KnownPiece> pieces_;
  KnownPiece& whole_;
  std::size_t visits_;
  CutterPass pass_;
  Effort effort_;
};

}  // namespace purnel
