#include "document/reading/pen_area.h"

#include <cmath>
#include <cstddef>
#include <utility>

#include "base/budget.h"
#include "geom/angles.h"
#include "geom/box.h"

namespace purnel {

namespace {

/// Of the corners of flattened curves nothing is missing that would show.
constexpr double least_corner = 0.05;

}  // namespace

FilledShape pen_area(const std::vector<LinePath>& lines, double width) {
  FilledShape area;
  for (const LinePath& line : lines) {
    const Polyline& points = line.points;
    spend(8 * steps_per_point * static_cast<double>(points.size()));
    if (line.dot) {
      auto [min, max] = grown({points.front(), points.front()}, width / 2);
      area.rings.push_back({min, {min.x, max.y}, max, {max.x, min.y}});
      continue;
    }
    std::size_t count = points.size() - (line.closed ? 0 : 1);
    for (std::size_t i = 0; i < count; ++i) {
      auto side_of = [&](std::size_t edge) {
        return left_of(unit(points[(edge + 1) % points.size()] - points[edge % points.size()])) * (width / 2);
      };
      Point from = points[i], to = points[(i + 1) % points.size()], side = side_of(i);
      area.rings.push_back({from + side, to + side, to - side, from - side});
      if (i + 1 == count && !line.closed) break;
      Point next = side_of(i + 1);
      if (std::abs(cross(side, next)) < least_corner * width * width) continue;
      // All rings run one way round, or one would be a hole in another.
      if (cross(side, next) > 0) std::swap(side, next);
      area.rings.push_back({to + side, to + next, to - side, to - next});
    }
  }
  return area;
}

}  // namespace purnel
