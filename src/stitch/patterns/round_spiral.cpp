#include "stitch/patterns/round_spiral.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/budget.h"
#include "stitch/lines/running_stitch.h"
#include "stitch/patterns/clip_area.h"

namespace purnel {

namespace {

constexpr double full_turn = 2 * std::numbers::pi;
constexpr double shortest_stitch_length = 5;

/// The outline cuts the spiral between two of its points, so they lie close together.
constexpr double cutting_step = 2;

}  // namespace

std::vector<Polyline> round_spiral_fill(std::span<const Ring> rings, FillRule rule,
                                        const RoundSpiral& spiral) {
  if (!(spiral.spacing > 0)) return {};
  double stitch_length = std::max(spiral.stitch_length, shortest_stitch_length);
  double turns = spiral.radius / spiral.spacing;
  spend(turns * full_turn * (1 + spiral.radius / 2 / cutting_step) * steps_per_point);

  Polyline line = {spiral.centre};
  for (double angle = 0, radius = 0; radius <= spiral.radius;) {
    angle += cutting_step / std::max(radius, cutting_step);
    radius = spiral.spacing * angle / full_turn;
    line.push_back(spiral.centre + radius * Point{std::cos(angle), std::sin(angle)});
  }
  std::vector<Polyline> stretches = clip_lines_to_shape(line, ClipArea(rings, rule));
  for (Polyline& stretch : stretches) stretch = running_stitch(stretch, false, stitch_length);
  return stretches;
}

}  // namespace purnel
