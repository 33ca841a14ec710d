#include "formats/machine_stitch.h"

#include <algorithm>
#include <utility>

#include "base/text/unicode.h"

namespace purnel {

void MachineExtents::include(int x, int y) {
  min_x = std::min(min_x, x);
  min_y = std::min(min_y, y);
  max_x = std::max(max_x, x);
  max_y = std::max(max_y, y);
}

MachineExtents machine_extents(std::span<const MachineStitch> stitches) {
  if (stitches.empty()) return {};
  const MachineStitch& first = stitches.front();
  MachineExtents extents{first.x, first.y, first.x, first.y};
  for (const MachineStitch& stitch : stitches) extents.include(stitch.x, stitch.y);
  return extents;
}

std::optional<int> format_max_step(std::string_view extension) {
  // Five balanced ternary digits reach 121; the others count in bytes or leave a little room in them.
  constexpr std::pair<std::string_view, int> steps[] = {{"dst", 121}, {"pes", 120}, {"pec", 120},
                                                        {"exp", 127}, {"jef", 127}, {"vp3", 255}};
  std::string wanted = ascii_lower(extension);
  for (auto [format, step] : steps) {
    if (format == wanted) return step;
  }
  return std::nullopt;
}

}  // namespace purnel
