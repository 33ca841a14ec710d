#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "formats/machine_design.h"

namespace purnel {

/// A machine design as a drawing that can be edited: each run is a path whose stitches are sewn as they
/// stand, and those of a machine file in its order. With `group_id` everything lies in one group of that
/// name, as it is placed into another design.
std::string stitches_to_svg(const MachineDesign& design,
                            std::optional<std::string_view> group_id = std::nullopt);

}  // namespace purnel
