/*
 * Makes stitch pieces out of plain point lists; which function makes a piece decides whether it
 * can be sewn from one end, from either, or entered anywhere as a loop.
 */
#include "design/objects/object_stitches.h"

#include <algorithm>

namespace purnel {

StitchPiece one_way_piece(Polyline points) {
  StitchPiece piece;
  piece.points = std::move(points);
  return piece;
}

StitchPiece reversed_points(Polyline points) {
  StitchPiece piece;
  // The copy has to be taken before the points are moved away.
  piece.reversed.emplace(points.rbegin(), points.rend());
  piece.points = std::move(points);
  return piece;
}

StitchPiece loop_piece(Polyline points) {
  // Three different points and the first one again are the least that make a loop.
  bool closes = points.size() >= 4 && distance(points.front(), points.back()) <= 1e-6;
  if (!closes) return reversed_points(std::move(points));
  StitchPiece piece = one_way_piece(std::move(points));
  piece.closed_loop = true;
  return piece;
}

StitchPiece turned(StitchPiece piece) {
  // Throws `std::bad_optional_access` for a piece without a reversed list, before anything has
  // been swapped.
  std::swap(piece.points, piece.reversed.value());
  std::swap(piece.replacement, piece.replacement_reversed);
  std::swap(piece.covered_head, piece.covered_head_reversed);
  if (piece.direction) piece.direction = !*piece.direction;
  return piece;
}

PieceGroup pieces_of(std::vector<Polyline> lines, StitchPiece (*make_piece)(Polyline)) {
  PieceGroup pieces;
  pieces.reserve(lines.size());
  for (Polyline& line : lines) pieces.push_back(make_piece(std::move(line)));
  return pieces;
}

bool has_pieces(const ObjectStitches& stitches) {
  return std::any_of(stitches.groups.begin(), stitches.groups.end(),
                     [](const PieceGroup& group) { return !group.empty(); });
}

}  // namespace purnel
