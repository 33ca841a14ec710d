#include "design/stitched_design.h"

#include <algorithm>

#include "geom/box.h"

namespace purnel {

bool StitchedDesign::left_out(std::size_t object) const {
  return object < object_stitch_counts.size() && object_stitch_counts[object] == 0;
}

std::optional<std::size_t> StitchedDesign::owner(std::size_t block, std::size_t run,
                                                 std::size_t point) const {
  if (block >= owners.size() || run >= owners[block].size()) return std::nullopt;
  const std::vector<RunOwner>& of_run = owners[block][run];
  auto next = std::upper_bound(of_run.begin(), of_run.end(), point,
                               [](std::size_t at, const RunOwner& owner) { return at < owner.first_point; });
  if (next == of_run.begin()) return std::nullopt;
  return std::prev(next)->object;
}

std::optional<Box> StitchedDesign::extent() const {
  Box box = empty_box;
  for (const ColorBlock& block : blocks) {
    for (const StitchRun& run : block.runs) {
      for (Point point : run.points) {
        if (!is_finite(point)) continue;
        box.min = {std::min(box.min.x, point.x), std::min(box.min.y, point.y)};
        box.max = {std::max(box.max.x, point.x), std::max(box.max.y, point.y)};
      }
    }
  }
  if (is_empty(box)) return std::nullopt;
  return box;
}

}  // namespace purnel
