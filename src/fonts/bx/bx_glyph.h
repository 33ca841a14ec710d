#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// One letter of an embroidery font: the stitches that its maker digitised, in whole font units with y up.
struct BxGlyph {
  char32_t character = 0;
  std::uint32_t order = 0;             // of two letters for one character the lower one counts
  std::vector<Polyline> stitch_lines;  // each of two points or more; the thread jumps from one to the next
  Box box;                             // around them
  double baseline = 0;

  double width() const { return box.max.x - box.min.x; }
  double height() const { return box.max.y - baseline; }

  /// The area that the stitches cover, under the non-zero rule. Worked out when first asked for, by one
  /// thread.
  const Shape& fill() const;

 private:
  std::unique_ptr<std::once_flag> fill_asked_ = std::make_unique<std::once_flag>();
  mutable Shape fill_;
};

/// The stitches are drawn on a grid, the gaps between neighbouring ones closed, and what is covered traced. A
/// letter too small or too large for that takes its box.
Shape bx_glyph_fill_rings(const BxGlyph& glyph);

/// How many cells that grid has, which is what the work goes by; 0 when there is none.
std::size_t bx_glyph_cells(const BxGlyph& glyph);

}  // namespace purnel
