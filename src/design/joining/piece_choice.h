#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "design/objects/object_stitches.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// Which piece is sewn next, from which end, and for a loop at which of its points.
struct PieceChoice {
  std::size_t piece = 0;
  bool backwards = false;
  std::size_t entry_vertex = 0;
};

/// The piece and end nearest to a point; of equally near ones the first, and forwards before backwards.
/// `reserved` is kept out of it. The group must hold another piece.
PieceChoice nearest_piece(std::span<const StitchPiece> group, Point from,
                          std::optional<std::size_t> reserved);

/// The nearest piece that the thread can get to unseen, or just the nearest when none of the 12 nearest
/// can be reached.
PieceChoice nearest_reachable_piece(std::span<const StitchPiece> group, Point from,
                                    std::optional<std::size_t> reserved, TravelContext& context,
                                    bool allow_own);

/// The piece to keep back so that the object ends where it should: of those that can end within 1 mm of
/// the best one, the one that starts farthest from `start`.
PieceChoice piece_to_end_with(std::span<const StitchPiece> group, Point end, std::optional<Point> start);

}  // namespace purnel
