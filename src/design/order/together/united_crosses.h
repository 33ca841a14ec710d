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

/// Neighbouring cells of one object.
struct OwnCells {
  CellRun cells;
  std::size_t object = 0;
};

/// The crosses of such a run. Each object has the cells that it would have by itself.
struct UnitedCrosses {
  std::vector<OwnCells> cells;      // by row and column; one that several objects have is the first one's
  std::vector<std::size_t> counts;  // of each object, with the cells that it shares
};

UnitedCrosses united_crosses(const std::vector<DesignObject>& objects, std::span<const std::size_t> run);

/// One object that is sewn in place of the run.
DesignObject object_with_crosses(const std::vector<DesignObject>& objects, std::span<const std::size_t> run,
                                 const UnitedCrosses& united);

}  // namespace purnel
