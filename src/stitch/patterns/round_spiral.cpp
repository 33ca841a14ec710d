#include "stitch/patterns/round_spiral.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/budget.h"
#include "stitch/patterns/clip_area.h"

namespace purnel {

namespace {

constexpr double full_turn = 2 * std::numbers::pi;
constexpr double shortest_stitch_length = 5;

}  // namespace

std::vector<Polyline> round_spiral_fill(std::span<const Ring> rings, FillRule rule,
                                        const RoundSpiral& spiral) {
  if (!(spiral.spacing > 0)) return {};
  double stitch_length = std::max(spiral.stitch_length, shortest_stitch_length);
  double turns = spiral.radius / spiral.spacing;
  spend(turns * full_turn * (1 + spiral.radius / 2 / stitch_length) * steps_per_point);

  Polyline line = {spiral.centre};
  for (double angle = 0, radius = 0; radius <= spiral.radius;) {
    // Near the centre a whole stitch would go most of the way round: it turns by one radian at most.
    angle += stitch_length / std::max(radius, stitch_length);
    radius = spiral.spacing * angle / full_turn;
    line.push_back(spiral.centre + radius * Point{std::cos(angle), std::sin(angle)});
  }
  return clip_lines_to_shape(line, ClipArea(rings, rule));
}

}  // namespace purnel
