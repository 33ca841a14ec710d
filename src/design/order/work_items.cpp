#include "design/order/work_items.h"

namespace purnel {

std::vector<WorkItem> work_items(const std::vector<DesignObject>& objects,
                                 std::span<const std::size_t> order) {
  std::vector<WorkItem> items;
  for (std::size_t position = 0; position < order.size(); ++position) {
    if (objects.at(order[position]).params.kind == StitchKind::Skip) continue;
    items.push_back({.members = {order[position]}, .position = position, .merged = std::nullopt});
  }
  return items;
}

}  // namespace purnel
