#pragma once

#include <optional>

#include "document/design_object.h"

namespace purnel {

/// By area, the later of two equals; null when no ring has two points.
const Ring* largest_ring(const Shape& rings);

/// The point at a fraction of an outline's length: of its first line, or of the largest ring of an area.
/// None for an outline without either. Whole numbers in `fraction` count for nothing.
std::optional<Point> outline_point_at(const ObjectOutline& outline, double fraction);

}  // namespace purnel
