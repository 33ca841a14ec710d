#include "design/order/cut_outlines.h"

namespace purnel {

std::vector<std::optional<ObjectOutline>> cut_outlines(const std::vector<DesignObject>& objects,
                                                       std::span<const std::size_t>, const PlanSettings&) {
  return std::vector<std::optional<ObjectOutline>>(objects.size());
}

}  // namespace purnel
