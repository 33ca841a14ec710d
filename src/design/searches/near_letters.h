#pragma once

#include <cstddef>
#include <map>
#include <span>
#include <tuple>

#include "design/planner/order_problem.h"
#include "design/searches/piece_ref.h"

namespace purnel {

/// Tells whether the thread could cross from one letter to the next where the two come near each other.
/// Borrows the pieces and their letters.
class NearLetters {
 public:
  /// Only satin in the plain style can be left or entered anywhere but at its ends.
  NearLetters(std::span<const StitchPiece> pieces, const LetterChain& letters, bool is_plain_style)
      : pieces_(pieces), letters_(letters), is_plain_style_(is_plain_style) {}

  /// Never within one letter, nor from a letter that has no join distance.
  bool can_bridge(const PieceRef& previous, const PieceRef& next);

 private:
  bool pieces_touch(const PieceRef& previous, const PieceRef& next, double within) const;

  std::span<const StitchPiece> pieces_;
  const LetterChain& letters_;
  bool is_plain_style_;
  std::map<std::tuple<std::size_t, bool, std::size_t, bool>, bool> known_;
};

}  // namespace purnel
