#include "tracer/curves/turns.h"

#include <cmath>

#include "geom/angles.h"

namespace purnel {

std::vector<double> turning_angles(std::span<const Point> points, bool closed, std::size_t window,
                                   double least) {
  std::size_t count = points.size();
  std::vector<double> angles(count);
  // A degree's margin leaves no doubt from rounding.
  double harmless_slope = std::tan(std::fmax(std::fmin(least, 90) - 1, 0) / degrees_per_radian);
  for (std::size_t i = 0; i < count; ++i) {
    bool wraps = i < window || i + window >= count;
    if (wraps && !closed) continue;
    Point in = points[i] - points[wraps ? (i + count - window % count) % count : i - window];
    Point out = points[wraps ? (i + window) % count : i + window] - points[i];
    if (dot(in, out) > 0 && std::abs(cross(in, out)) < harmless_slope * dot(in, out)) continue;
    angles[i] = angle_between(in, out) * degrees_per_radian;
  }
  return angles;
}

std::vector<std::size_t> find_breaks(std::span<const Point> points, bool closed, std::size_t window,
                                     double least) {
  std::size_t count = points.size();
  std::vector<double> angles = turning_angles(points, closed, window, least);
  std::vector<std::size_t> breaks;
  if (!closed) breaks.push_back(0);
  std::size_t margin = closed ? 0 : window;
  for (std::size_t i = margin; i + margin < count; ++i) {
    bool is_peak = angles[i] >= least && angles[i] >= angles[(i + count - 1) % count] &&
                   angles[i] > angles[(i + 1) % count];
    if (is_peak && (breaks.empty() || i - breaks.back() > window)) breaks.push_back(i);
  }
  if (!closed) {
    breaks.push_back(count - 1);
  } else if (breaks.size() >= 2 && count + breaks.front() - breaks.back() <= window) {
    breaks.pop_back();
  }
  return breaks;
}

}  // namespace purnel
