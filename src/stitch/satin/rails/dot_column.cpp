#include "stitch/satin/rails/dot_column.h"

#include <cmath>

#include "geom/angles.h"

namespace purnel {

Column dot_column(const LinePath& line, double width) {
  const LineDot& dot = line.dot.value();
  Point centre = (line.points.front() + line.points.back()) / 2;
  Point ahead = width / 2 * dot.direction;
  Column column;
  // The rails mirror each other, so they need no syncs.
  auto add_rung = [&](double along, double half_length) {
    column.rail_a.push_back(centre + along * ahead + half_length * left_of(ahead));
    column.rail_b.push_back(centre + along * ahead - half_length * left_of(ahead));
  };
  if (dot.is_round) {
    // The poles are blunt: shorter stitches would look ragged.
    constexpr double shortest_rung = 11;
    double least = std::fmin(shortest_rung / width, 1);
    for (int degrees = -70; degrees <= 70; degrees += 10)
      add_rung(std::sin(radians(degrees)), std::fmax(std::cos(radians(degrees)), least));
  } else {
    add_rung(-1, 1);
    add_rung(1, 1);
  }
  return column;
}

}  // namespace purnel
