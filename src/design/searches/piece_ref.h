#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "design/objects/object_stitches.h"

namespace purnel {

/// One piece of a group, and how it is sewn.
struct PieceRef {
  std::size_t piece = 0;
  bool reversed = false;
  std::optional<Point> extra_exit = {};  // one more stitch after the last, back across a satin column
};

/// The list that is really sewn in one direction: the replacement, where there is one.
const Polyline& sewn_points(const StitchPiece& piece, bool reversed);

/// The piece so that sewing it forwards sews it as `ref` says.
StitchPiece as_referred(StitchPiece piece, const PieceRef& ref);

/// The pieces in an order that names each of them once.
PieceGroup arranged(PieceGroup pieces, std::span<const PieceRef> order);

}  // namespace purnel
