#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "geom/point.h"

namespace purnel {

// Where could the thread cross from one piece to the next, if it need not be from end to start?

/// A piece as it is sewn.
struct Bank {
  std::span<const Point> points;
  std::size_t covered_head = 0;
  bool is_plain_column = false;  // nothing else can be left or entered but at its ends
};

struct BridgeEnds {
  std::optional<std::size_t> leaves;  // a point of the first piece; none for its last one
  std::optional<std::size_t> enters;  // a point of the second; none for its first one
};

/// The nearest pair, if it is at most `within` apart. Pieces are left and entered on their top stitches; of
/// equal pairs their own ends come first, then the earlier points.
std::optional<BridgeEnds> nearest_bridge_ends(const Bank& from, const Bank& to, double within);

}  // namespace purnel
