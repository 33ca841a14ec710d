#pragma once

#include "design/stitched_design.h"
#include "formats/brother/pen.h"

namespace purnel {

/// The design as the Skitch sews it. It takes no `WriterOptions`: the stream has locks of its own and a
/// shortest stitch of 0.3 mm.
PenStream write_pen(const StitchedDesign& design);

}  // namespace purnel
