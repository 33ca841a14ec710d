#pragma once

#include "geom/point.h"

namespace purnel {

/// The rail with a straight chord in place of each notch: a sharp corner, within 2 mm to both sides, that
/// points at the other rail, and after which the rail goes on much as before. Stitches would pile up there.
Polyline cut_rail_corners(const Polyline& rail, const Polyline& other);

}  // namespace purnel
