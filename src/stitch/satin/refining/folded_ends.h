#pragma once

#include "stitch/satin/column/column.h"

namespace purnel {

/// The column without the runs by which its rails leave a common end point in opposite directions: rungs
/// there would lie along the outline.
Column trim_folded_ends(const Column& column);

}  // namespace purnel
