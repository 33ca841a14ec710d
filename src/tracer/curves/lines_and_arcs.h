#pragma once

#include <optional>
#include <span>

#include "geom/point.h"
#include "tracer/curves/chains.h"

// The straight line and the circle that fit some points best, and how well they do.

namespace purnel {

struct FittedLine {
  Point centroid;
  Point direction;       // a unit vector, from the first point towards the last
  double deviation = 0;  // of the farthest point
};

/// None for fewer than 2 points.
std::optional<FittedLine> principal_axis(std::span<const Point> points);

struct FittedCircle {
  Point centre;
  double radius = 0;
  double deviation = 0;  // of the farthest point
};

/// Algebraic least squares. None for fewer than 3 points, and for points on a line.
std::optional<FittedCircle> fit_circle(std::span<const Point> points);

/// In radians; `end` may lie below `start`, and more than a turn from it.
struct ArcAngles {
  double start = 0;
  double end = 0;
};

/// The angles under which the centre sees a run of points go by; needs a point.
ArcAngles arc_sweep(std::span<const Point> points, Point centre);

/// Equal cubics of at most a quarter turn each.
CubicChain arc_to_cubics(Point centre, double radius, double start_angle, double end_angle);

}  // namespace purnel
