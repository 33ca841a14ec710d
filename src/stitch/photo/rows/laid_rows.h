#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

#include "geom/point.h"
#include "stitch/photo/rows/row_lines.h"

// How do rows become runs that are sewn without cutting the thread? Both ways throw an `Error` as soon as
// there are too many stitches.

namespace purnel {

struct LaidRows {
  std::vector<Polyline> runs;  // in mm
  std::size_t row_count = 0;   // of rows with anything to sew
};

/// Whether a place of the rectangle is to be sewn. An empty function stands for all of them.
using InsideTest = std::function<bool(Point)>;

/// One run, back and forth, that goes along the border from one row to the next.
LaidRows sew_whole_rectangle(const RowContext& context, std::span<const PhotoRow> rows);

/// Only what is inside and on the photo's subject. Pieces that lie beside each other make a run; there may be
/// none.
LaidRows sew_cut_rows(const RowContext& context, std::span<const PhotoRow> rows, const InsideTest& inside);

}  // namespace purnel
