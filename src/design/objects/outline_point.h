#pragma once

#include <optional>

#include "document/design_object.h"

namespace purnel {

/// By area, the later of two equals; null when no ring has two points.
const Ring* largest_ring(const Shape& rings);

/// The point at a fraction of an outline's length: of its first line, or of the largest ring of an area.
/// None for an outline without either. Whole numbers in `fraction` count for nothing.
std::optional<Point> outline_point_at(const ObjectOutline& outline, double fraction);

/// A closed line ends where it begins. So one that the object is sewn along is made to begin where the object
/// is to start, or else to end; the two positions are then counted from there.
void begin_closed_line(DesignObject& object);

}  // namespace purnel
