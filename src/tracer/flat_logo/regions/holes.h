#pragma once

// Which holes does a region keep, and whose hole is which?

#include <cstddef>
#include <cstdint>
#include <vector>

#include "tracer/flat_logo/regions/coverage.h"
#include "tracer/flat_logo/regions/zero_lines.h"

namespace purnel {

/// Counts the cells inside a ring where the empty sheet shows.
class TransparentCells {
 public:
  explicit TransparentCells(const LogoCoverage& coverage);

  /// By their centres. The ring is in cells and doesn't cross itself.
  std::size_t count_inside(const Ring& ring) const;

 private:
  PixelGrid grid_;
  LargeList<std::uint16_t> to_the_left_;  // for each row: of every cell, and of its end
};

/// A region before it is fitted with curves.
struct RawRegion {
  std::size_t layer = 0;
  ZeroLine outer;
  std::vector<Ring> holes;
};

/// The outer rings of one layer in their order, each with the holes to which it is the smallest ring around.
/// A hole in none is dropped.
std::vector<RawRegion> assign_holes(std::size_t layer, std::vector<ZeroLine> rings);

}  // namespace purnel
