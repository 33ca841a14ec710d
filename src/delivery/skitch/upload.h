#pragma once

#include <functional>

#include "delivery/skitch/connection.h"
#include "formats/brother/pen.h"
#include "geom/point.h"

// How does a design get onto the Skitch, and under its needle?

namespace purnel {

/// Throws an `Error` when a design of this extent is larger than the area that the machine can sew.
void check_design_fits(const Box& extent, const SkitchInfo& machine);

/// Puts the stream in place of the pattern that the machine holds. `on_progress` hears the whole percentage
/// after every chunk. When the machine refuses it, that is an `Error`, and the old pattern is gone all the
/// same.
void upload_pattern(const SkitchConnection& skitch, const PenStream& stream,
                    const std::function<void(int percent)>& on_progress);

/// The hoop moves round the pattern's outline. This doesn't wait for it.
void trace_outline(const SkitchConnection& skitch);

void start_sewing(const SkitchConnection& skitch);

}  // namespace purnel
