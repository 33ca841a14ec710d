#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// Sets of at most 64 pieces, and relations between them, as bits.

namespace purnel {

/// Bit i stands for piece i.
using PieceSet = std::uint64_t;
inline constexpr std::size_t most_pieces_in_set = 64;

constexpr PieceSet only_piece(std::size_t piece) {
  return PieceSet{1} << piece;
}

constexpr bool has_piece(PieceSet set, std::size_t piece) {
  return (set & only_piece(piece)) != 0;
}

/// The set isn't empty.
constexpr std::size_t lowest_piece(PieceSet set) {
  return static_cast<std::size_t>(std::countr_zero(set));
}

/// Row i holds the pieces that piece i is related to; none of them is beyond the last row.
using BitRows = std::vector<PieceSet>;

/// The pieces that any of the set is related to.
inline PieceSet related_to(PieceSet set, std::span<const PieceSet> rows) {
  PieceSet related = 0;
  for (; set != 0; set &= set - 1) related |= rows[lowest_piece(set)];
  return related;
}

/// `start`, excluded or not, and all that the relation leads to from it without passing an excluded piece.
inline PieceSet bitset_closure(std::size_t start, PieceSet excluded, std::span<const PieceSet> rows) {
  PieceSet reached = only_piece(start);
  for (PieceSet frontier = reached; frontier != 0; reached |= frontier)
    frontier = related_to(frontier, rows) & ~excluded & ~reached;
  return reached;
}

}  // namespace purnel
