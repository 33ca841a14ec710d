#include "design/order/sewing_order.h"

#include <numeric>

namespace purnel {

std::vector<std::size_t> sewing_order(const std::vector<DesignObject>& objects, const PlanSettings&) {
  std::vector<std::size_t> order(objects.size());
  std::iota(order.begin(), order.end(), std::size_t{0});
  return order;
}

}  // namespace purnel
