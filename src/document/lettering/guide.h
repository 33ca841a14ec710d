#pragma once

#include <optional>

#include "document/lettering/lettering.h"
#include "geom/curves/measured_path.h"

namespace purnel {

// Which way the letters of a lettering with a guide take, in 0.1 mm.

/// Each one from its end to its start; their order stays.
BezierPath reverse_subpaths(BezierPath path);

/// The whole guide in the direction in which it is followed; empty when there is none.
BezierPath followed_guide(const Lettering& lettering);

/// None unless the guide is one subpath that has a length.
std::optional<MeasuredPath> measured_guide_path(const Lettering& lettering);

/// The path between two shares of its length; on a closed one `to` may lie beyond 1. None when that is
/// nothing.
std::optional<BezierSubpath> guide_section(const MeasuredPath& path, double from, double to);

/// The guide from `offset` to `end`; on a closed one, all the way round when the two are the same place. None
/// without an `end`, and when it comes first on an open guide.
std::optional<BezierSubpath> used_guide_section(const Lettering& lettering);

}  // namespace purnel
