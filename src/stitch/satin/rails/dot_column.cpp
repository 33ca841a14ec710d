#include "stitch/satin/rails/dot_column.h"

#include <cmath>
#include <limits>

#include "geom/angles.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "stitch/satin/rails/pen_end.h"

namespace purnel {

namespace {

/// Where the pen goes, seen from the dot: x leads along it and y to its left. The places lie so close
/// together that nobody sees corners between them.
Polyline way_of_pen(const LinePath& line, double width) {
  Polyline way = line.points;
  if (line.closed) way.push_back(way.front());
  way = subdivide_polyline(way, width / 8);
  Point ahead = line.dot.value().direction;
  for (Point& place : way) place = {dot(place, ahead), dot(place, left_of(ahead))};
  return way;
}

}  // namespace

Column dot_column(const LinePath& line, double width) {
  const auto [direction, is_round] = line.dot.value();
  const double radius = width / 2;
  Polyline way = way_of_pen(line, width);
  Box box = grown(box_around(way), radius);
  double middle = (box.min.x + box.max.x) / 2, half_length = box_size(box).x / 2;
  double shortest_rung = std::fmin(shortest_end_rung, width);
  if (is_round) half_length *= 0.97;

  // The rails all but mirror each other, so they need no syncs.
  Column column;
  for (int degrees = -90; degrees <= 90; degrees += 10) {
    double along = middle + half_length * std::sin(radians(degrees));
    double left = -std::numeric_limits<double>::infinity(), right = -left;
    for (Point place : way) {
      constexpr double rounding = 1e-6;
      double ahead = std::abs(along - place.x);
      if (ahead > radius + rounding) continue;
      double half_across = is_round ? std::sqrt(std::fmax(radius * radius - ahead * ahead, 0)) : radius;
      left = std::fmax(left, place.y + half_across);
      right = std::fmin(right, place.y - half_across);
    }
    double missing = std::fmax(shortest_rung - (left - right), 0);
    column.rail_a.push_back(along * direction + (left + missing / 2) * left_of(direction));
    column.rail_b.push_back(along * direction + (right - missing / 2) * left_of(direction));
  }
  return column;
}

}  // namespace purnel
