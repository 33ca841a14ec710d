#pragma once

#include <cstddef>

#include "geom/point.h"
#include "stitch/photo/rows/row_lines.h"

// Which stitches cover as much of the cloth as the photo is dark? Lengths in mm.

namespace purnel {

struct RowStitch {
  Point point;       // on the row's line
  double width = 0;  // of the zig-zag; 0 is a running stitch
  double pitch = 0;  // from one stitch to the next, along the row
};

/// As the photo gets lighter the zig-zag first narrows, then at its least width opens up, and when its
/// stitches would be as long as those of a running stitch it becomes one.
RowStitch row_stitch_at(const RowContext& context, double offset, double position);

/// From the stretch's start to its end, which both lie on the row's line.
Polyline sew_row_piece(const RowContext& context, const PhotoRow& piece);

/// Goes on from the run's last point in equal running stitches.
void run_straight_to(const RowContext& context, Polyline& run, Point target);

/// Throws an `Error` when a photo has more needle points than anybody would sew.
void check_stitch_limit(std::size_t points);

}  // namespace purnel
