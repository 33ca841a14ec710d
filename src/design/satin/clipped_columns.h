#pragma once

#include <vector>

#include "design/satin/satin_part.h"
#include "document/reading/looks/clipping/line_cutter.h"

namespace purnel {

/// What of a column lies in an area. Its ends follow the edge: stitches turn to lie along it, or end on it
/// where it runs too steeply for that.
std::vector<Column> columns_inside(const Column& column, const LineCutter& area);

/// Where only the inner side of an outline is seen, and its shape is so narrow that satin from both sides
/// would lie on each other, it becomes a fill.
std::vector<SatinPart> filled_where_sides_meet(std::vector<SatinPart> parts, double width, const Shape& seen);

}  // namespace purnel
