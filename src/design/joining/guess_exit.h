#pragma once

#include <optional>

#include "design/objects/object_stitches.h"

namespace purnel {

/// Where the thread probably is after an object, when it comes from `needle`: as if the nearest piece could
/// always be reached. Takes next to no time; `needle` itself for an object without pieces.
std::optional<Point> guess_exit(const ObjectStitches& stitches, std::optional<Point> needle);

}  // namespace purnel
