#pragma once

#include <vector>

#include "stitch/satin/cutter/pieces/split_piece.h"

namespace purnel {

/// Where strokes of a shape meet or bend: every cut starts in one.
struct ConcaveCorner {
  CutEnd place;
  Point in;  // the outline's direction over the 0.25 mm before it
  Point out;
};

/// The vertices where the outline turns right by 0.6 rad or more, and by more than anywhere within 0.25 mm.
/// Ring by ring, in their order.
std::vector<ConcaveCorner> concave_corners(const ShapePiece& piece);

}  // namespace purnel
