#include "stitch/lines/running_stitch.h"

#include "base/budget.h"
#include "geom/needle_points.h"

namespace purnel {

Polyline running_stitch(std::span<const Point> line, bool closed, double stitch_length,
                        std::uint32_t repeats) {
  constexpr double tolerance = 1;
  Polyline path(line.begin(), line.end());
  if (closed && path.size() > 2) path.push_back(path.front());
  Polyline out = stitch_along_polyline(path, stitch_length, tolerance);
  if (out.size() < 2) return out;

  // Every further pass goes back the way it came; the point where it turns is there already.
  std::size_t count = out.size();
  spend(static_cast<double>(count * repeats) * steps_per_point);
  out.reserve(count + (count - 1) * (repeats > 1 ? repeats - 1 : 0));
  for (std::uint32_t pass = 2; pass <= repeats; ++pass) {
    for (std::size_t i = 1; i < count; ++i) out.push_back(out[pass % 2 == 0 ? count - 1 - i : i]);
  }
  return out;
}

}  // namespace purnel
