#pragma once

#include <polyclipping/clipper.hpp>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// The library's whole numbers as they are, not yet in units of a design.
Point to_point(const ClipperLib::IntPoint& place);
Ring to_ring(const ClipperLib::Path& path);

/// A ring that neither crosses nor touches itself. The area is negative for a hole.
struct Loop {
  ClipperLib::Path points;
  double area = 0;
};

/// Turns the polygon library's rings into simple loops round the same areas.
///
/// The library gets what is covered right, but not always the rings: areas that touch in a point stay
/// joined there, neighbours may keep a common edge between them instead of becoming one, a ring may cross
/// itself or run the wrong way round, and one crossing may become several points. An edge counts as common
/// when it is nowhere further off than rounding moves it.
std::vector<Loop> simple_loops(const ClipperLib::Paths& rings);

}  // namespace purnel
