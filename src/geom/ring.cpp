/*
 * Derives areas, lengths and width measures from rings whose last point joins the first without
 * being repeated. Empty rings count as zero throughout.
 */
#include "geom/ring.h"

#include "geom/polyline.h"

namespace purnel {

double signed_area(std::span<const Point> ring) {
  if (ring.empty()) return 0;
  double sum = 0;
  for (std::size_t i = 1; i < ring.size(); ++i) sum += cross(ring[i - 1], ring[i]);
  return (sum + cross(ring.back(), ring.front())) / 2;
}

double area_without_holes(std::span<const Ring> rings) {
  double area = 0;
  for (std::size_t i = 0; i < rings.size(); ++i) area += std::abs(signed_area(rings[i])) * (i == 0 ? 1 : -1);
  return area;
}

// The absolute value comes after the sum, so holes subtract through their opposite sign.
double shape_area(std::span<const Ring> rings) {
  double area = 0;
  for (const Ring& ring : rings) area += signed_area(ring);
  return std::abs(area);
}

double ring_length(std::span<const Point> ring) {
  return ring.empty() ? 0 : polyline_length(ring) + distance(ring.back(), ring.front());
}

double outline_length(std::span<const Ring> rings) {
  double total = 0;
  for (const Ring& ring : rings) total += ring_length(ring);
  return total;
}

// A band of 10 by 2 gives 2 · 20 / 24 = 1.67. The floor of 1 avoids dividing by zero when there
// are no rings.
double band_width(std::span<const Ring> rings) {
  return 2 * area_without_holes(rings) / std::fmax(outline_length(rings), 1);
}

// A 1 by 1.5 rectangle passes with 25 < 25.5; 1 by 2 fails with 36 against 34.
bool is_dot(double area, double outline) {
  return outline * outline < 17 * area;  // 16 in a square
}

}  // namespace purnel
