#pragma once

#include <optional>

#include "stitch/satin/cutter/fitting/piece_ends.h"
#include "stitch/satin/cutter/fitting/piece_fit.h"

// The ways to read a piece without holes as a column, by what is known of its ends.

namespace purnel {

/// From one cut to the other. It may not fit.
Column column_between_cuts(const PieceRing& ring, CutRun first, CutRun second);

/// The narrowest column that fits, from the cut to a cap or to a point on the far side.
std::optional<Column> column_from_cut(PieceFit& piece, CutRun cut);

/// The column with its rungs along the rails' normals, if it then fits and slants a degree less.
Column squared_by_normals(PieceFit& piece, Column column);

/// A column that fits and comes to a point at both ends.
std::optional<Column> base_column(PieceFit& piece);

/// The narrowest column that fits between two square caps.
std::optional<Column> cap_to_cap_column(PieceFit& piece);

}  // namespace purnel
