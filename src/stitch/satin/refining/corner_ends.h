#pragma once

#include "stitch/satin/column/column.h"

namespace purnel {

/// A column read off an outline, with each end in the nearest outer corner instead of beside it.
///
/// Rails that part in the middle of a bar's end both run along that end first, so the first rungs would lie
/// on it, one on the other. From a corner on only one rail does: `resync_column` makes that stretch the end
/// rung. Ends far from any corner, such as round ones, and ends that are no point stay where they are.
Column ends_in_corners(const Column& column);

}  // namespace purnel
