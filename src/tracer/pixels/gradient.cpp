/*
 * Projects a place onto the gradient's axis, clamps the result to 0 to 1 and blends the two stops
 * around it.
 */
#include "tracer/pixels/gradient.h"

#include <algorithm>

namespace purnel {

RealRgb gradient_colour_at(const LinearGradient& gradient, Point place) {
  const std::vector<LinearGradient::Stop>& stops = gradient.stops;
  if (stops.empty()) return {};
  Point axis = gradient.end - gradient.start;
  double axis_squared = dot(axis, axis);
  // An axis of no length would divide by zero, so it counts as position 0.
  double position =
      axis_squared > 0 ? std::clamp(dot(place - gradient.start, axis) / axis_squared, 0.0, 1.0) : 0;

  std::size_t next = 0;
  while (next + 1 < stops.size() && stops[next].position < position) ++next;
  if (next == 0) return real_rgb(stops[0].colour);
  const LinearGradient::Stop &from = stops[next - 1], &to = stops[next];
  // Stops at 0.2 and 0.6 with the position 0.3 give 0.25.
  double share = from.position < to.position ? (position - from.position) / (to.position - from.position) : 1;
  return real_rgb(from.colour) + (real_rgb(to.colour) - real_rgb(from.colour)) * share;
}

}  // namespace purnel
