#pragma once

#include "tracer/curves/chains.h"

namespace purnel {

/// Makes straight segments that are nearly level or upright exactly so; their neighbours follow. With
/// `keep_ends`, the two ends of an open chain stay where they are.
void snap_axis_segments(CubicChain& chain, bool closed, bool keep_ends);

}  // namespace purnel
