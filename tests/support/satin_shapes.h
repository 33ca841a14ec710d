#pragma once

#include <cmath>
#include <numbers>

#include "geom/point.h"
#include "support/arcs.h"

// Shapes that every way to make satin columns is tried on.

namespace purnel {

inline Ring letter_t() {
  return {{0, 0}, {200, 0}, {200, 20}, {110, 20}, {110, 150}, {90, 150}, {90, 20}, {0, 20}};
}

/// A little crooked, so that no answer hangs on a tie.
inline Ring letter_f() {
  return {{0, 0},   {21, 3},   {17, 71},  {78, 74},  {75, 95},
          {16, 93}, {14, 140}, {97, 149}, {94, 171}, {-9, 160}};
}

inline Ring letter_h() {
  return {{0, 0},     {20, 0},   {20, 50}, {80, 50}, {80, 0},   {100, 0},
          {100, 120}, {80, 120}, {80, 70}, {20, 70}, {20, 120}, {0, 120}};
}

inline Ring letter_l() {
  return {{0, 0}, {120, 0}, {120, 20}, {20, 20}, {20, 160}, {0, 160}};
}

inline Ring plus_sign() {
  return {{90, 0},    {110, 0},  {110, 90}, {200, 90}, {200, 110}, {110, 110},
          {110, 200}, {90, 200}, {90, 110}, {0, 110},  {0, 90},    {90, 90}};
}

/// Two rings that share a stretch of their width.
inline Shape figure_eight() {
  Shape rings(1);
  for (double side : {1, -1}) {
    Point centre{0, 45 * side};
    for (int degrees = -60; degrees < 240; degrees += 5) {
      double angle = degrees * std::numbers::pi / 180;
      rings[0].push_back(centre + side * 52 * Point{std::cos(angle), std::sin(angle)});
    }
    for (Point& point : rings.emplace_back(circle_ring(38))) point += centre;
  }
  return rings;
}

/// Part of a circle's line, outside its radius.
inline Ring arc_band(double radius, double width, double angle) {
  Ring ring = arc_line(radius + width, 0, angle, 50);
  Polyline inner = arc_line(radius, 0, angle, 50);
  ring.insert(ring.end(), inner.rbegin(), inner.rend());
  return ring;
}

}  // namespace purnel
