#include "design/order/together/work_items.h"

#include "design/order/together/rail_satins.h"

namespace purnel {

std::vector<PlanWorkItem> work_items(const std::vector<DesignObject>& objects,
                                     std::span<const std::size_t> order) {
  std::vector<PlanWorkItem> items;
  for (std::size_t position = 0; position < order.size();) {
    PlanWorkItem item{
        .members = satin_object_scan(objects, order, position), .position = position, .body = {}};
    if (!item.members.empty()) {
      item.body = merged_rail_satins(objects, item.members);
    } else if (item.members = united_crosses_scan(objects, order, position); !item.members.empty()) {
      item.crosses = united_crosses(objects, item.members);
      item.body = object_with_crosses(objects, item.members, item.crosses);
    } else {
      item.members = {order[position]};
    }
    position += item.members.size();
    if (item.object(objects).params.kind != StitchKind::Skip) items.push_back(std::move(item));
  }
  return items;
}

}  // namespace purnel
