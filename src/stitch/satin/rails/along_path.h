#pragma once

#include <span>

#include "stitch/satin/column/column.h"
#include "svg/style/pen_marks.h"

namespace purnel {

/// What becomes of the loops that a rail makes on the inner side of a corner: see `close_folds`.
enum class Folds { Closed, Kept };

/// A column of the given width along a line, with a rung across every vertex; round corners they fan out.
///
/// `align` is the share of the width on the left of the line, where rail b lies; of a closed line it is
/// the share inside, whichever way it runs. No rails come of a line without length, or of one that isn't
/// sewable.
Column column_along_path(std::span<const Point> points, bool closed, double width, double align,
                         Folds folds = Folds::Closed, PenMarks marks = {});

/// The part of a column between two fractions of its width: 0 is rail a, 1 is rail b.
Column column_between(const Column& column, double ta, double tb);

}  // namespace purnel
