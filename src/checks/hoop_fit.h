#pragma once

#include <optional>

#include "checks/finding.h"
#include "design/stitched_design.h"
#include "params/machines/hoop.h"

namespace purnel {

/// Whether something of this size fits into an area without being turned. Less than half a unit too much
/// doesn't count: files hold whole ones, and a design that was drawn to fit comes out a hair larger.
bool fits_area(Point size, Point area);

/// Whether the hoop can't sew the design as it lies, wherever in it that is put.
bool is_too_large(const StitchedDesign& design, const HoopSize& hoop);

/// Whether the design fits into the hoop as it lies there, with `room` mm left for the presser foot.
/// The hoop's middle is the design's origin.
std::optional<Finding> check_hoop_fit(const StitchedDesign& design, const HoopSize& hoop, double room);

}  // namespace purnel
