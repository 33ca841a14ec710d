/*
 * Lays parallel lines at an even spacing over the map's rectangle, at any angle. The rectangle's
 * extent across the rows gives their number and offsets; each line starts out endless and is cut
 * first to the width, then to the height. `RowContext` holds the shared directions and only refers
 * to the darkness map, so the map has to outlive it.
 */
#include "stitch/photo/rows/row_lines.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/numbers.h"
#include "geom/angles.h"

namespace purnel {

namespace {

constexpr double shortest_row = 1;  // mm; at a corner

/// Cuts the row to where one coordinate, `base` + position × `slope`, lies from 0 to `size`. False if it
/// nowhere does.
bool cut_to_range(PhotoRow& row, double base, double slope, double size) {
  // Such a row runs parallel to these two borders, so it is between them for its whole length or
  // not at all.
  if (std::abs(slope) < 1e-9) return base >= 0 && base <= size;
  const double at_zero = (0 - base) / slope, at_size = (size - base) / slope;
  // A row that misses the rectangle can end up with `start` beyond `end`, which the length test in
  // `photo_row_lines` drops.
  row.start = std::max(row.start, std::min(at_zero, at_size));
  row.end = std::min(row.end, std::max(at_zero, at_size));
  return true;
}

}  // namespace

RowContext::RowContext(const DarknessMap& darkness, const PhotoSettings& asked)
    : map(darkness), settings(within_ranges(asked)) {
  const double angle = radians(settings.angle);
  along = {std::cos(angle), std::sin(angle)};
  across = {-along.y, along.x};
}

std::vector<PhotoRow> photo_row_lines(const RowContext& context) {
  constexpr double endless = std::numeric_limits<double>::infinity();
  const double width = context.map.width_mm, height = context.map.height_mm,
               spacing = context.settings.spacing;
  const Point across = context.across;
  const auto [lowest, highest] =
      std::minmax({0.0, dot({width, 0}, across), dot({0, height}, across), dot({width, height}, across)});
  const int count = std::max(to_count<int>((highest - lowest) / spacing), 1);
  // For 10 mm across at spacing 2 there are 5 rows, no margin, and offsets 1, 3, 5, 7 and 9.
  const double margin = (highest - lowest - count * spacing) / 2;

  std::vector<PhotoRow> rows;
  for (int i = 0; i < count; ++i) {
    PhotoRow row{lowest + margin + (i + 0.5) * spacing, -endless, endless};
    const Point base = row.offset * across;
    if (cut_to_range(row, base.x, context.along.x, width) &&
        cut_to_range(row, base.y, context.along.y, height) && row.end - row.start >= shortest_row) {
      rows.push_back(row);
    }
  }
  return rows;
}

Point within_rectangle(const RowContext& context, Point point) {
  return {std::clamp(point.x, 0.0, context.map.width_mm), std::clamp(point.y, 0.0, context.map.height_mm)};
}

Point row_point(const RowContext& context, double offset, double position) {
  return within_rectangle(context, position * context.along + offset * context.across);
}

}  // namespace purnel
