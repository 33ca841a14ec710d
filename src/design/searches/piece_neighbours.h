#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "design/planner/bit_rows.h"
#include "design/travel/nearby/segment_cells.h"
#include "geom/segment.h"

namespace purnel {

/// Which of the at most 64 pieces of a fill lie side by side, so that thread can run from under one to under
/// the next.
class PieceNeighbours {
 public:
  /// The rows of each piece.
  explicit PieceNeighbours(std::span<const std::vector<Segment>> pieces);

  /// The pieces within about a millimetre.
  PieceSet near(Point point) const;

  /// Those of some pieces that thread gets to from a point under them alone.
  PieceSet reachable(Point from, PieceSet pieces) const;

  /// Into how many groups some pieces fall that lie apart.
  std::size_t count_groups(PieceSet pieces) const;

 private:
  SegmentCells cells_;
  std::vector<PieceSet> in_cell_;
  BitRows side_by_side_;
};

}  // namespace purnel
