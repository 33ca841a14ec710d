/*
 * Maps a column's width to a spacing factor and to underlay flags, with comparisons that need a
 * width to pass a limit by more than the tolerance.
 */
#include "stitch/satin/column/width_rules.h"

namespace purnel {

namespace {

constexpr double tolerance = 0.0001;

bool is_below(double width, double limit) {
  return width < limit - tolerance;
}

bool is_above(double width, double limit) {
  return width > limit + tolerance;
}

}  // namespace

double spacing_factor(double width_mm) {
  // At the limits themselves 1.5 gives 1.1, while 2.5 and 5 both give 1.
  if (is_below(width_mm, 1.5)) return 1.25;
  if (is_below(width_mm, 2.5)) return 1.1;
  return is_above(width_mm, 5) ? 0.92 : 1;
}

SatinUnderlayFlags underlay_for_width(double width_mm, double from_mm) {
  if (is_below(width_mm, from_mm)) return 0;
  return is_above(width_mm, 4) ? satin_underlay::edge | satin_underlay::zigzag : satin_underlay::center;
}

}  // namespace purnel
