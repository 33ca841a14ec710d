#pragma once

#include <cstddef>
#include <vector>

#include "stitch/satin/cutter/pieces/piece.h"

// Where can the column of a piece end? On a cut that stands across it, or on a cap of its own outline.

namespace purnel {

/// Cut edges more or less in one line, from one point of a ring to another.
struct CutRun {
  std::size_t start = 0;
  std::size_t end = 0;
};

/// The runs that have a sharp convex corner at both ends, in the order of the ring.
std::vector<CutRun> cut_ends(const PieceRing& ring);

/// How often cut edges take over from edges of the outline.
std::size_t count_cut_stretches(const PieceRing& ring);

/// Whether the edge is short enough for a rung and lies between two sharp convex corners.
bool is_end_cap(const PieceRing& ring, std::size_t edge);

std::vector<std::size_t> end_cap_edges(const PieceRing& ring);

/// Whether the rails that leave an edge are square to it. They have this many points: one runs ahead from the
/// edge's end, the other back from its start.
bool is_square_end(const PieceRing& ring, std::size_t edge, std::size_t points_ahead,
                   std::size_t points_back);

}  // namespace purnel
