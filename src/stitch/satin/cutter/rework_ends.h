#pragma once

#include <span>
#include <vector>

#include "stitch/satin/column/column.h"
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

/// The columns of a cut shape made ready to sew, one for one: refined, and with a slanted end inside the
/// shape pulled to a point where that leaves fewer rungs lying along the outline.
std::vector<Column> rework_column_ends(const ShapeProbe& shape, std::span<const Column> columns);

}  // namespace purnel
