#pragma once

#include <cstddef>
#include <vector>

#include "checks/stitches/square_grid.h"
#include "design/stitched_design.h"

namespace purnel {

/// A point by its place in the design, which also says whose it is. They compare in sewing order.
struct Needle {
  std::size_t block = 0;
  std::size_t run = 0;
  std::size_t point = 0;
  friend auto operator<=>(const Needle&, const Needle&) = default;
};

/// Some whole rows of the squares that lie over a design.
struct SquareBand {
  Square first;
  Square last;
  double top = 0;  // from the origin of the squares; the outermost bands go on for ever
  double bottom = 0;
  double most_flat = 0;  // its share of the squares that may lie in arrays

  bool holds(double y) const { return y >= top && y < bottom; }
};

/// Shares out what is counted square by square: a thread takes a band across the design, and sees the
/// stitches there in sewing order. So every square adds up as if one thread had walked over all of them.
///
/// The design must outlive it.
class StitchBands {
 public:
  explicit StitchBands(const StitchedDesign& design);

  /// From the top down. How many they are depends on the design alone.
  std::vector<SquareBand> bands(Square first, Square last, double side) const;

  /// Calls `visit(needle, points of its run)` for every needle whose stitch comes between two heights, and
  /// for some of their neighbours.
  template <class Visit>
  void for_needles_between(double top, double bottom, const Visit& visit) const {
    for (const Stretch& stretch : stretches_) {
      if (stretch.bottom < top || stretch.top > bottom) continue;
      const Polyline& points = design_.blocks[stretch.first.block].runs[stretch.first.run].points;
      for (Needle needle = stretch.first; needle.point < stretch.end; ++needle.point) visit(needle, points);
    }
  }

 private:
  /// A few needles in a row, and the heights between which their stitches lie.
  struct Stretch {
    Needle first;
    std::size_t end = 0;
    double top = 0;
    double bottom = 0;
  };

  const StitchedDesign& design_;
  std::vector<Stretch> stretches_;
  double needles_ = 0;
};

}  // namespace purnel
