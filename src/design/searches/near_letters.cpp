#include "design/searches/near_letters.h"

#include "design/searches/bridge_ends.h"

namespace purnel {

bool NearLetters::can_bridge(const PieceRef& previous, const PieceRef& next) {
  std::optional<std::size_t> from = letters_.stage_of(previous.piece), to = letters_.stage_of(next.piece);
  std::optional<double> within = letters_.join_distance_after(from < to ? previous.piece : next.piece);
  if (!within || from == to) return false;
  auto [answer, is_new] = known_.try_emplace({previous.piece, previous.reversed, next.piece, next.reversed});
  if (is_new) answer->second = pieces_touch(previous, next, *within);
  return answer->second;
}

bool NearLetters::pieces_touch(const PieceRef& previous, const PieceRef& next, double within) const {
  auto bank = [this](const PieceRef& ref) {
    const StitchPiece& piece = pieces_[ref.piece];
    return Bank{sewn_points(piece, ref.reversed),
                ref.reversed && piece.reversed ? piece.covered_head_reversed : piece.covered_head,
                is_plain_style_ && piece.direction.has_value()};
  };
  return nearest_bridge_ends(bank(previous), bank(next), within).has_value();
}

}  // namespace purnel
