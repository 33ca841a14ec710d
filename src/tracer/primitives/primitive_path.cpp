/*
 * Turns a detected shape back into a path. Rectangles and ellipses are built upright around their
 * centre and then rotated about it, while a regular polygon takes its rotation as it is built.
 */
#include "tracer/primitives/primitive_path.h"

#include <cmath>
#include <variant>

#include "geom/angles.h"

namespace purnel {
namespace {

// The last two numbers shift the path so that the centre stays put: about (10, 0) by 90 degrees
// they are 10 and -10, which bring (0, 10) back to (10, 0).
GeomPath rotate_path_about(GeomPath path, Point centre, double degrees) {
  const double angle = radians(degrees), cosine = std::cos(angle), sine = std::sin(angle);
  path.transform_in_place({cosine, sine, -sine, cosine, centre.x - centre.x * cosine + centre.y * sine,
                           centre.y - centre.y * cosine - centre.x * sine});
  return path;
}

GeomPath path_of(const Rectangle& rectangle) {
  const Point half = Point{rectangle.width, rectangle.height} / 2;
  const Point low = rectangle.centre - half, high = rectangle.centre + half;
  const double radius = rectangle.corner_radius;
  return rotate_path_about(radius > 0 ? GeomPath::rounded_rect(low, high, {radius, radius, radius, radius})
                                      : GeomPath::rect(low, high),
                           rectangle.centre, rectangle.rotation);
}

GeomPath path_of(const Ellipse& ellipse) {
  const Point radii = {ellipse.radius_x, ellipse.radius_y};
  return rotate_path_about(GeomPath::ellipse(ellipse.centre - radii, ellipse.centre + radii), ellipse.centre,
                           ellipse.rotation);
}

GeomPath path_of(const RegularPolygon& polygon) {
  return GeomPath::regular_polygon(polygon.centre, polygon.radius, polygon.sides, polygon.rotation);
}

}  // namespace

GeomPath primitive_to_path(const PrimitiveShape& primitive) {
  // The overload is chosen by the type held, so a new kind of shape needs its own path_of.
  return std::visit([](const auto& shape) { return path_of(shape); }, primitive);
}

}  // namespace purnel
