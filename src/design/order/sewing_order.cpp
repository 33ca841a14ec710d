#include "design/order/sewing_order.h"

#include <numeric>

#include "base/budget.h"
#include "design/order/cap_order.h"
#include "design/order/layering_order.h"
#include "design/order/order_runs.h"

namespace purnel {

namespace {

/// A part of the run's budget that may be spent on top of it: no design is refused for this, since the order
/// of the drawing is always right, if wasteful.
constexpr double budget_for_ordering = 0.4;

}  // namespace

SewingOrder sewing_order(const std::vector<DesignObject>& objects, const PlanSettings& settings) {
  SewingOrder order{std::vector<std::size_t>(objects.size())};
  std::iota(order.objects.begin(), order.objects.end(), std::size_t{0});
  Budget effort = Budget::trial(budget_for_ordering);
  try {
    if (settings.cap_order) {
      order.objects = cap_order(objects);
    } else {
      if (settings.layering) order.objects = layering_order(objects, order.objects);
      if (settings.order_runs) order_runs(objects, order.objects);
    }
  } catch (const OverBudget&) {
    order.took_too_much = true;
  }
  order.part_of_budget = effort.part_spent();
  return order;
}

}  // namespace purnel
