#pragma once

#include <polyclipping/clipper.hpp>
#include <vector>

#include "geom/polygons/shapes.h"

namespace purnel {

/// The polygon library works on whole numbers, 10,000 of them to a unit of 0.1 mm.
inline constexpr double grid = 10'000;

/// Sorts the library's rings into separate areas, each with one outer boundary and its holes, and no ring
/// touching itself. The order of areas and holes and the first point of each ring follow from the shape
/// alone: the leftmost comes first.
///
/// The library can sort them itself, but where areas touch in a point it leaves them joined there and
/// may hang a hole under the wrong one.
std::vector<OverlayPolygon> separate_areas(const ClipperLib::Paths& rings);

}  // namespace purnel
