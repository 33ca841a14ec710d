#pragma once

#include <optional>

#include "stitch/satin/column/column.h"
#include "stitch/satin/cutter/pieces/effort.h"
#include "stitch/satin/cutter/pieces/piece.h"

// Is this piece one column, or does it have to be cut again?

namespace purnel {

/// How a pass of the cutter differs from the first one.
struct CutterPass {
  bool cap_columns = false;  // columns between two square caps
  bool wide_search = false;  // more cuts, and rungs along the rails' normals
  bool no_slices = false;    // columns only across a stroke
};

struct PieceResult {
  std::optional<Column> column;     // it fits the piece
  bool inner_corner_syncs = false;  // it fans round a sharp corner away from its ends

  bool cap_piece = false;  // with `cap_columns` the piece may get another column
  bool one_end = false;    // with `wide_search` it may
};

/// A piece's column with two pointed ends is dear to find and the same in every pass.
struct BaseSlot {
  bool is_known = false;
  std::optional<Column> base;
};

PieceResult fit_piece_column(const ShapePiece& piece, CutterPass pass, BaseSlot& slot, Effort& effort);

}  // namespace purnel
