#pragma once

#include <vector>

#include "document/design_object.h"

namespace purnel {

/// Lets lines end flat where their thread lies already, on another line or in an area: their ends would only
/// pile up there, and poke out of joins. Of lines that meet in a corner the first one keeps its end.
void take_covered_ends_off(std::vector<DesignObject>& objects);

}  // namespace purnel
