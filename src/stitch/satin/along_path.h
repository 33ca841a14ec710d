#pragma once

#include <span>

#include "stitch/satin/column.h"

namespace purnel {

/// A column of the given width along a line, with a rung across every vertex. `align` is the share of the
/// width on one side of the line: the right one when you look along it, or the inside of a closed line,
/// whichever way that runs.
///
/// Without rails when the line has no length, isn't finite or leaves the 10 m that shapes may span.
Column column_along_path(std::span<const Point> points, bool closed, double width, double align);

/// The part of a column between two fractions of its width: 0 is rail a, 1 is rail b.
Column column_between(const Column& column, double ta, double tb);

}  // namespace purnel
