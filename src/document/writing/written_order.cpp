/*
 * Decides which objects must carry a number so that the text, read again, gives the order they
 * have now. A candidate is tested by sorting on number and then on place in the drawing. Numbers
 * already there may stay, then none are tried, and 0, 1, 2 and so on for all objects is the last
 * resort.
 */
#include "document/writing/written_order.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "document/reading/inheritance.h"

namespace purnel {

namespace {

using Order = std::optional<std::uint32_t>;

Order inherited_order(const DesignObject& object) {
  const WalkContext& around = *object.source.around;
  return object.part == ElementPart::Stroke && around.stroke.order ? around.stroke.order : around.fill.order;
}

/// Whether the objects would come in this order if `order` of them were all that the text says about it.
template <class OrderOf>
bool follows(const std::vector<DesignObject>& objects, OrderOf order) {
  // An object without a number sorts after the numbered ones; equal numbers fall back to the place
  // in the drawing.
  auto place = [&](const DesignObject& object) {
    return std::pair(order(object).value_or(std::numeric_limits<std::uint32_t>::max()), object.source.place);
  };
  return std::is_sorted(objects.begin(), objects.end(),
                        [&](const DesignObject& a, const DesignObject& b) { return place(a) < place(b); });
}

}  // namespace

std::vector<Order> written_orders(const std::vector<DesignObject>& objects, bool all_have_ids) {
  std::vector<Order> orders(objects.size());
  auto own_order = [](const DesignObject& object) { return object.params.order; };
  if (!all_have_ids && follows(objects, own_order)) {
    std::transform(objects.begin(), objects.end(), orders.begin(), own_order);
    return orders;
  }
  bool as_drawn = follows(objects, [](const DesignObject&) { return Order(); });
  // Writing nothing leaves the numbers of the surroundings in force, so these have to give the
  // same order too.
  if (as_drawn && follows(objects, inherited_order)) return orders;
  for (std::size_t i = 0; i < objects.size(); ++i) orders[i] = static_cast<std::uint32_t>(i);
  return orders;
}

}  // namespace purnel
