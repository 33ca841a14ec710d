#pragma once

#include "stitch/satin/sewing/satin_settings.h"

// The ends of a column's top stitches, in sewing order and before any stitch is cut.

namespace purnel {

/// Both ends of every rung: a0, b0, a1, b1 … Every other stitch runs along a rung.
Polyline paired_points(const Column& column, double spacing, const SatinSettings& settings);

/// One end of every rung, from side to side, with the rungs at half the spacing: all stitches lean alike.
/// An open column starts and ends with a stitch along its end rung. `reference`, when asked for, receives
/// the same points without short stitches.
Polyline alternating_points(const Column& column, double spacing, const SatinSettings& settings,
                            Polyline* reference = nullptr);

/// Puts the given end rungs, pulled out like all others, in place of an open column's first and last
/// stitch, each on the side on which the old one began.
void apply_column_ends(Polyline& points, const Column& column, double pull, const ColumnEnds& ends);

}  // namespace purnel
