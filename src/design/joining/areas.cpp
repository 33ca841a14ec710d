#include "design/joining/areas.h"

namespace purnel {

std::vector<SewnArea> groups_by_area(const ObjectStitches& stitches) {
  std::vector<SewnArea> areas;
  for (std::size_t group = 0; group < stitches.groups.size(); ++group) {
    for (std::size_t i = 0; i < stitches.groups[group].size(); ++i) {
      std::size_t number = stitches.piece_regions.empty() ? 0 : stitches.piece_regions[group][i];
      if (number >= areas.size()) areas.resize(number + 1);
      SewnArea& area = areas[number];
      if (area.empty() || area.back().group != group) area.push_back({group, {}});
      area.back().pieces.push_back(&stitches.groups[group][i]);
    }
  }
  std::erase_if(areas, [](const SewnArea& area) { return area.empty(); });
  return areas;
}

}  // namespace purnel
