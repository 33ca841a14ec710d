#include "design/searches/piece_ref.h"

namespace purnel {

const Polyline& sewn_points(const StitchPiece& piece, bool reversed) {
  if (reversed && piece.reversed)
    return piece.replacement_reversed ? *piece.replacement_reversed : *piece.reversed;
  return piece.replacement ? *piece.replacement : piece.points;
}

StitchPiece as_referred(StitchPiece piece, const PieceRef& ref) {
  if (ref.reversed) piece = turned(std::move(piece));
  if (ref.extra_exit) {
    piece.points.push_back(*ref.extra_exit);
    if (piece.replacement) piece.replacement->push_back(*ref.extra_exit);
  }
  return piece;
}

PieceGroup arranged(PieceGroup pieces, std::span<const PieceRef> order) {
  PieceGroup in_order;
  in_order.reserve(order.size());
  for (const PieceRef& ref : order) in_order.push_back(as_referred(std::move(pieces.at(ref.piece)), ref));
  return in_order;
}

}  // namespace purnel
