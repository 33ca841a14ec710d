#pragma once

#include <span>
#include <string>

#include "base/numbers.h"
#include "geom/point.h"

namespace purnel {

/// The `d` of an SVG path along the points.
inline std::string path_data(std::span<const Point> points, bool closed = false) {
  std::string data;
  for (Point point : points)
    data += (data.empty() ? "M" : "L") + short_number_text(point.x) + ' ' + short_number_text(point.y);
  return closed ? data + "Z" : data;
}

}  // namespace purnel
