#pragma once

#include <optional>
#include <vector>

#include "stitch/satin/column/shape_probe.h"
#include "stitch/satin/cutter/pieces/effort.h"
#include "stitch/satin/cutter/pieces/piece.h"
#include "stitch/satin/rails/narrowest_folds.h"

namespace purnel {

/// A rail of less than this share of the other one makes a fan, not a column.
inline constexpr double least_rail_balance = 0.45;

/// Tells whether columns suit a piece without holes. Borrows its ring.
class PieceFit {
 public:
  PieceFit(const PieceRing& ring, Effort& effort);

  const PieceRing& ring() const { return ring_; }

  /// Whether there is effort left to walk along the piece's columns this often, or for so many steps.
  bool may_walk(std::size_t times) { return effort_.allows(times * walk_cost_); }
  bool may_take(std::size_t steps) { return effort_.allows(steps); }

  /// Whether a quick look shows that no column can fit. When it doesn't, there may still be none.
  bool is_plainly_too_wide() const;

  /// No, too, once the effort is spent.
  bool fits(const Column& column);

  std::optional<Column> first_that_fits(std::vector<TrialColumn> trials);

 private:
  const PieceRing& ring_;
  Effort& effort_;
  ShapeProbe shape_;
  SegmentIndex outline_;  // without the cuts: a rung may lie along a cut
  std::size_t walk_cost_;
};

}  // namespace purnel
