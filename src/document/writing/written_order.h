#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// What each object has to say about its place ("o=3") for the design to be read back in the order that it
/// has now; nothing where the drawing has that order anyway.
///
/// Copies of one element share its id, and some shapes have none: unless `all_have_ids`, the numbers that the
/// objects were read with stay as long as they are right.
std::vector<std::optional<std::uint32_t>> written_orders(const std::vector<DesignObject>& objects,
                                                         bool all_have_ids);

}  // namespace purnel
