#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

#include "design/order/covering/line_below.h"
#include "design/order/drawn_layers.h"
#include "document/design_object.h"

namespace purnel {

/// `order` with fewer thread changes, and everything on top that was seen to be on top.
///
/// Objects that come within 0.5 mm of each other keep their order, but for neighbours of two colours that
/// only meet at their edges, and for what makes way for fills: `ways` has one entry for each object, or none.
/// If it has, neighbours also change places below the outline of the later one.
/// Nothing moves past a `keep` or a `stop`; rails that make one satin, and objects tied by `join`, stay
/// together.
std::vector<std::size_t> layering_order(const std::vector<DesignObject>& objects,
                                        std::span<const std::size_t> order, DrawnLayers& layers,
                                        std::span<const WayMade> ways = {});

/// Whether any thread is needed again after another one. If not, there is no change to save.
bool returns_to_a_thread(const std::vector<DesignObject>& objects, std::span<const std::size_t> order);

/// How often a thread is put in, for all objects or for those that need theirs.
std::size_t count_threads(const std::vector<DesignObject>& objects, std::span<const std::size_t> order,
                          const std::function<bool(std::size_t)>& needs_thread = {});

}  // namespace purnel
