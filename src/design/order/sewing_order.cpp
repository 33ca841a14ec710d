#include "design/order/sewing_order.h"

#include <numeric>

#include "design/order/cap_order.h"
#include "design/order/layering_order.h"
#include "design/order/order_runs.h"

namespace purnel {

std::vector<std::size_t> sewing_order(const std::vector<DesignObject>& objects,
                                      const PlanSettings& settings) {
  if (settings.cap_order) return cap_order(objects);
  std::vector<std::size_t> order(objects.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  if (settings.layering) order = layering_order(objects, order);
  if (settings.order_runs) order_runs(objects, order);
  return order;
}

}  // namespace purnel
