#pragma once

#include <vector>

#include "document/reading/looks/line_cutter.h"
#include "stitch/satin/column/column.h"

namespace purnel {

/// What of a column lies in an area. Its ends follow the edge: stitches turn to lie along it, or end on it
/// where it runs too steeply for that.
std::vector<Column> columns_inside(const Column& column, const LineCutter& area);

}  // namespace purnel
