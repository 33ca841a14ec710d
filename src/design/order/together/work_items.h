#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/order/together/united_crosses.h"
#include "document/design_object.h"

namespace purnel {

/// What is sewn as one: an object of the design, several drawn rails that make one satin together, or squares
/// of one cross stitch.
struct PlanWorkItem {
  std::vector<std::size_t> members;  // never empty; the first one stands for all of them
  std::size_t position = 0;          // of the first member in the sewing order; the others follow it
  std::optional<DesignObject> body;  // several members merged into one, which is sewn in their place
  UnitedCrosses crosses = {};        // of members that are cross stitch

  /// The place in the sewing order after the last member.
  std::size_t next_position() const { return position + members.size(); }

  const DesignObject& object(const std::vector<DesignObject>& objects) const {
    return body ? *body : objects.at(members.front());
  }
};

/// Everything that is to be sewn, in sewing order; what is set to Skip isn't in it.
std::vector<PlanWorkItem> work_items(const std::vector<DesignObject>& objects,
                                     std::span<const std::size_t> order);

}  // namespace purnel
