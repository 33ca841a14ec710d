#include "document/reading/looks/colours/light_part.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/budget.h"
#include "geom/simplify.h"
#include "tracer/outlines/mask_contours.h"

namespace purnel {

namespace {

constexpr double half = 0.5;

Point place_of(PixelCorner corner) {
  return {static_cast<double>(corner.x), static_cast<double>(corner.y)};
}

/// Of the pixel around a place; none beyond the picture.
std::optional<double> light_at(const LightMap& map, Point place) {
  if (!(place.x > 0 && place.y > 0)) return std::nullopt;
  auto x = static_cast<std::size_t>(place.x), y = static_cast<std::size_t>(place.y);
  return x < map.width && y < map.height ? std::optional(map.light[y * map.width + x]) : std::nullopt;
}

/// The ring of a light region, which lies on its right, in pixels. At each pixel side it goes where the
/// light, from one pixel's middle to the next one's, passes a half.
Ring smooth_ring(const LightMap& map, const PixelRing& stairs) {
  Ring ring;
  for (std::size_t i = 0; i < stairs.points.size(); ++i) {
    Point corner = place_of(stairs.points[i]);
    Point way = place_of(stairs.points[(i + 1) % stairs.points.size()]) - corner;
    double sides = length(way);
    Point along = way / sides;
    Point inwards{-along.y, along.x};
    for (double at = half; at < sides; ++at) {
      Point side = corner + along * at;
      std::optional<double> light = light_at(map, side + inwards * half);
      std::optional<double> dark = light_at(map, side - inwards * half);
      if (light && dark) side += inwards * (half - (*light - half) / (*light - *dark));
      ring.push_back(side);
    }
  }
  return ring;
}

/// Along the edges of shapes there is about one pixel between light and dark.
bool fades(const LightMap& map) {
  // Fewer are shown so large that they blend.
  constexpr std::size_t least_pixels = 256;
  if (map.light.size() < least_pixels) return true;
  auto is_between = [](double light) { return std::abs(light - half) < 0.4; };
  std::ptrdiff_t between = std::ranges::count_if(map.light, is_between), edges = 0;
  for (std::size_t i = 1; i < map.light.size(); ++i) {
    auto differs = [&](double other) { return (map.light[i] >= half) != (other >= half); };
    if (i % map.width > 0) edges += differs(map.light[i - 1]);
    if (i >= map.width) edges += differs(map.light[i - map.width]);
  }
  // What is as fine as the pixels, such as a grain or a screen of dots, looks grey.
  return between > 2 * edges || 4 * std::max(between, edges) > std::ssize(map.light);
}

}  // namespace

std::optional<Shape> light_part(const LightMap& map) {
  constexpr double steps_per_pixel = 4;
  spend(steps_per_pixel * static_cast<double>(map.light.size()));
  if (fades(map)) return std::nullopt;
  std::vector<std::uint8_t> is_light;
  for (double light : map.light) is_light.push_back(light >= half);
  Shape shape;
  for (const PixelContour& region : mask_contours(is_light, map.width, map.height)) {
    shape.push_back(smooth_ring(map, region.outer));
    for (const PixelRing& hole : region.holes) shape.push_back(smooth_ring(map, hole));
  }
  constexpr double unseen = 0.1;
  shape = simplify_rings(shape, unseen);
  for (Ring& ring : shape) {
    for (Point& point : ring)
      point = {point.x / static_cast<double>(map.width), point.y / static_cast<double>(map.height)};
  }
  return shape;
}

}  // namespace purnel
