#pragma once

#include <cstddef>
#include <vector>

#include "stitch/satin/cutter/pieces/piece.h"

namespace purnel {

/// A point of a piece's outline: `t` of the way along one edge of one ring.
struct CutEnd {
  Point point;
  std::size_t ring = 0;
  std::size_t edge = 0;
  double t = 0;
};

/// A straight cut through a piece.
struct CutCandidate {
  CutEnd a;
  CutEnd b;
};

/// What the cut leaves: two pieces, or one with a hole less when it leads from one ring to another.
///
/// Nothing for a cut from a hole to the same hole, and for one that would leave a sliver of under 0.4 mm².
std::vector<ShapePiece> split_piece(ShapePiece piece, const CutCandidate& cut);

}  // namespace purnel
