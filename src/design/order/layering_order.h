#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// `order` with fewer thread changes, and everything on top that was seen to be on top.
///
/// Objects that come within 0.5 mm of each other keep their order, but for neighbours of two colours that
/// only meet at their edges. Nothing moves past a `keep` or a `stop`; rails that make one satin, and objects
/// tied by `join`, stay together.
std::vector<std::size_t> layering_order(const std::vector<DesignObject>& objects,
                                        std::span<const std::size_t> order);

}  // namespace purnel
