#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// The objects from `start` on in the sewing order that may be sewn as one: they belong together, and have
/// the same thread and settings. Empty when there are fewer than two.
std::vector<std::size_t> alike_objects(const std::vector<DesignObject>& objects,
                                       std::span<const std::size_t> order, std::size_t start,
                                       const std::function<bool(const DesignObject&)>& belongs);

/// One object for such a run, which still has the outline of the first: it looks like that one, and ends the
/// way the last one does.
DesignObject merged_settings(const std::vector<DesignObject>& objects, std::span<const std::size_t> run);

}  // namespace purnel
