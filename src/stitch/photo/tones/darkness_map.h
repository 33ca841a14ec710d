#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "geom/point.h"
#include "stitch/photo/tones/colour_grid.h"
#include "stitch/photo/tones/subject.h"

namespace purnel {

/// How dark is a photo at each place of the area that it is sewn over?
///
/// A grid of at least 2 × 2 cells, row by row from the top. Places are in mm from the top left corner.
struct DarknessMap {
  std::vector<float> darkness;  // 0 is white, 1 black
  std::size_t cols = 0;
  std::size_t rows = 0;
  double width_mm = 0;
  double height_mm = 0;
  std::optional<SubjectMarks> keep;  // only when the background is to be left bare
};

/// The darkness of the cells, stretched so that the lightest and the darkest percent of those that are kept
/// become white and black. A photo that is nearly all of one tone keeps it.
DarknessMap darkness_grid(const ColourGrid& cells, std::optional<SubjectMarks> keep, double width_mm,
                          double height_mm);

/// Carries the subject's darkness a few cells out into the background of a map with `keep`, so that a wall
/// that isn't sewn doesn't show in the stitches along the subject's edge.
void bleed_subject(DarknessMap& map);

/// Blended between the cells' centres; beyond the outer ones their value holds.
double darkness_at(const DarknessMap& map, Point place);

/// Everywhere, in a map without `keep`.
bool is_kept(const DarknessMap& map, Point place);

}  // namespace purnel
