#include "design/objects/outline_point.h"

#include <cmath>

#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "geom/ring.h"

namespace purnel {

namespace {

Polyline measured_path(const ObjectOutline& outline) {
  if (!outline.is_area()) {
    for (const LinePath& line : outline.lines) {
      if (line.points.size() < 2) continue;
      Polyline path = line.points;
      if (line.closed && path.back() != path.front()) path.push_back(path.front());
      return path;
    }
    return {};
  }
  const Ring* largest = largest_ring(outline.rings);
  if (!largest) return {};
  Polyline path = *largest;
  if (path.back() != path.front()) path.push_back(path.front());
  return path;
}

}  // namespace

const Ring* largest_ring(const Shape& rings) {
  const Ring* largest = nullptr;
  double largest_area = 0;
  for (const Ring& ring : rings) {
    double area = std::abs(signed_area(ring));
    if (ring.size() < 2 || area < largest_area) continue;
    largest = &ring;
    largest_area = area;
  }
  return largest;
}

std::optional<Point> outline_point_at(const ObjectOutline& outline, double fraction) {
  Polyline path = measured_path(outline);
  if (path.empty()) return std::nullopt;
  double total = polyline_length(path);
  if (!(total > 0)) return path.front();
  return polyline_point_at(path, within_turn(fraction, 1) * total);
}

}  // namespace purnel
