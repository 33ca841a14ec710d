#pragma once

#include <cstddef>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// The sewing order for a cap: from the middle outwards and from the bottom up, so that the cloth is pushed
/// away from the seam and the peak. Objects whose boxes meet keep their order, and a thread is used up
/// before it is changed.
std::vector<std::size_t> cap_order(const std::vector<DesignObject>& objects);

}  // namespace purnel
