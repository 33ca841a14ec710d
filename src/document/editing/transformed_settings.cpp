/*
 * Brings settings with a direction or a place along with a transform. Angles, guides and handles
 * take only its linear part, so a shift leaves them alone, while the points of a route take all of
 * it. Results are rounded to fixed steps, which keeps the written numbers short.
 */
#include "document/editing/transformed_settings.h"

#include <algorithm>
#include <cmath>

#include "document/attributes/edited_path.h"
#include "document/reading/bx_outlines.h"
#include "geom/angles.h"
#include "geom/transform_measures.h"

namespace purnel {

namespace {

/// To the nearest of so many steps in one unit.
Point rounded(Point point, double steps) {
  return Point{std::round(point.x * steps), std::round(point.y * steps)} / steps;
}

/// Rows have no front or back, so their angle stays above −90° and up to 90°.
void turn_rows(Params& params, const Transform& transform) {
  double old = params.angle.value_or(0);
  // Turning a direction instead of adding an angle also covers mirroring and shear. A quarter turn
  // takes 30° to 120°, which is written as −60°; mirroring left to right gives 150° and so −30°.
  Point direction = transform.linear({std::cos(radians(old)), std::sin(radians(old))});
  double angle = std::atan2(direction.y, direction.x) / radians_per_degree;
  if (angle > 90) angle -= 180;
  if (angle <= -90) angle += 180;
  angle = std::round(angle * 10) / 10;
  // A change within the rounding isn't stored, so an angle that was never set stays unset after a
  // mere shift.
  if (std::abs(angle - old) > 0.05) params.angle = angle;
}

bool has_open_line(const ObjectOutline& outline) {
  return !std::ranges::all_of(outline.lines, &LinePath::closed);
}

/// A guide hangs on its object's origin: the shift has no say.
void turn_guide(std::vector<LinePoint>& guide, const Transform& transform) {
  auto turned = [&](Point point) { return rounded(transform.linear(point), 100); };
  for (LinePoint& point : guide) {
    Point place = turned({point.x, point.y});
    point = {place.x, place.y, turned(point.h_in), turned(point.h_out)};
  }
}

}  // namespace

void transform_settings(DesignObject& object, const Transform& transform) {
  Params& params = object.params;
  if (object.outline.is_area() && kind_of(params) == StitchKind::Fill) turn_rows(params, transform);
  // Mirroring swaps the two sides of an open line, so a position of 30 becomes 70. When all lines
  // are closed, the position stays.
  if (mirrors(transform) && params.satin_position && has_open_line(object.outline))
    params.satin_position = 100 - *params.satin_position;
  if (params.guide) turn_guide(*params.guide, transform);
}

void transform_hand_stitches(const Document& document, DesignObject& object, const Transform& transform) {
  if (object.edited && !has_font_stitches(document, object))
    object.edited = edited_path_transformed(*object.edited, transform);
}

void transform_route(std::vector<LinePoint>& via, const Transform& transform) {
  // Routes are kept in mm and the design in units of 0.1 mm, hence the factor 10 and the rounding
  // to whole units: 1.26 mm becomes 12.6, then 13, then 1.3 mm. Handles are relative to their
  // point and take no shift.
  auto handle = [&](Point mm) { return rounded(transform.linear(10 * mm), 1) / 10; };
  for (LinePoint& point : via) {
    Point place = rounded(transform(10 * Point{point.x, point.y}), 1) / 10;
    point = {place.x, place.y, handle(point.h_in), handle(point.h_out)};
  }
}

}  // namespace purnel
