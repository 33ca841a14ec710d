#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "document/design_object.h"
#include "stitch/patterns/cross_stitch.h"

// Cross stitch is drawn square by square, but sewn in one go.

namespace purnel {

/// The cells in which an object gets a cross.
struct CrossCells {
  double size = 0;
  std::vector<CellRun> runs;
};

/// None for what isn't cross stitch, or is too large for it.
std::optional<CrossCells> cross_cells(const DesignObject& object);

/// Whether crosses of two objects lie on each other. Those in cells of their own may be sewn in any order.
bool lie_on_each_other(const CrossCells& a, const CrossCells& b);

/// The cross stitch that belongs together from `start` on in the sewing order: that of one thread with the
/// same settings, without names. Empty when there are fewer than two objects.
std::vector<std::size_t> united_crosses_scan(const std::vector<DesignObject>& objects,
                                             std::span<const std::size_t> order, std::size_t start);

/// One object for such a run. Each member gets the cells that it would have by itself.
DesignObject united_crosses(const std::vector<DesignObject>& objects, std::span<const std::size_t> run);

}  // namespace purnel
