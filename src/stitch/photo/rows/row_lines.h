#pragma once

#include <vector>

#include "geom/point.h"
#include "stitch/photo/photo_settings.h"
#include "stitch/photo/tones/darkness_map.h"

// Where do a photo's rows lie? All in mm, in the rectangle of the darkness map.

namespace purnel {

/// Rows are looked at in steps of this length.
inline constexpr double row_step = 0.1;

/// What all rows of one photo share.
struct RowContext {
  RowContext(const DarknessMap& darkness, const PhotoSettings& asked);

  const DarknessMap& map;
  PhotoSettings settings;  // within their ranges
  Point along;             // the way that rows run
  Point across;            // from one row to the next
};

/// A stretch of a row: it lies `offset` across from the rectangle's corner, and goes from `start` to `end`
/// along.
struct PhotoRow {
  double offset = 0;
  double start = 0;
  double end = 0;
};

/// Rows from border to border, by rising offset, with equal margins beside the first and the last.
std::vector<PhotoRow> photo_row_lines(const RowContext& context);

/// The nearest point that isn't outside the rectangle.
Point within_rectangle(const RowContext& context, Point point);

Point row_point(const RowContext& context, double offset, double position);

}  // namespace purnel
