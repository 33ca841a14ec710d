#include "stitch/satin/rails/pen_end.h"

#include <cmath>

#include "geom/angles.h"

namespace purnel {

std::vector<Rung> pen_end(const Rung& last, Point ahead, LineCap cap) {
  const Point centre = middle(last), half = last.a - centre;
  std::vector<Rung> rungs;
  auto add = [&](double along, double share) {
    const Point there = centre + along * ahead;
    rungs.push_back({there + share * half, there - share * half});
  };
  if (cap == LineCap::Square) add(1, 1);
  if (cap == LineCap::Round) {
    const double least = std::fmin(shortest_end_rung / distance(last.a, last.b), 1);
    for (int degrees = 10; degrees <= 70; degrees += 10)
      add(std::sin(radians(degrees)), std::fmax(std::cos(radians(degrees)), least));
  }
  return rungs;
}

}  // namespace purnel
