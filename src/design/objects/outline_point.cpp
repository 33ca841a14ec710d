#include "design/objects/outline_point.h"

#include <cmath>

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

  double left = std::fmod(fraction, 1.0);
  if (left < 0) left += 1;
  left *= total;
  for (std::size_t i = 1; i < path.size(); ++i) {
    double size = distance(path[i - 1], path[i]);
    if (size >= left) return size > 0 ? path[i - 1] + left / size * (path[i] - path[i - 1]) : path[i - 1];
    left -= size;
  }
  return path.back();
}

}  // namespace purnel
