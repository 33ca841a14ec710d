#pragma once

#include <cstddef>
#include <vector>

#include "design/order/covering/layer_shape.h"
#include "document/design_object.h"

namespace purnel {

/// What was drawn on top of a line, as far as it surely hides what lies below it.
struct DrawnAbove {
  std::size_t object = 0;
  const RailColumnRecord* shape = nullptr;
  Box box;                    // of its stitches
  bool is_wide_fill = false;  // at whose edge a line may end
};

/// How an object can be cut so that it may be sewn after fills that were drawn on top of it.
struct WayMade {
  std::vector<std::size_t> fills;  // rising; none for what keeps its place
  std::vector<LinePath> left;      // of a line

  bool is_hidden() const { return !fills.empty() && left.empty(); }
};

/// Whether nothing is left of a line.
inline bool is_cut_away(const DesignObject& object) {
  return !object.outline.is_area() && object.outline.lines.empty();
}

/// Cuts a line where fills hide it, so that the same is seen of it wherever it's sewn.
///
/// It makes way only for fills at whose edges it can end: along an edge, half of it would be lost or come to
/// lie on top, and thread crosses gaps of up to `hop` uncut. `above` is in drawing order.
WayMade make_way(const DesignObject& line, std::vector<DrawnAbove> above, double hop);

}  // namespace purnel
