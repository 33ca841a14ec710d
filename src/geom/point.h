#pragma once

#include <cmath>
#include <vector>

namespace purnel {

/// A place or a vector. In designs the unit is 0.1 mm, x to the right and y down.
struct Point {
  double x = 0;
  double y = 0;

  friend bool operator==(const Point&, const Point&) = default;
  friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
  friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
  friend Point operator-(Point a) { return {-a.x, -a.y}; }
  friend Point operator*(Point a, double factor) { return {a.x * factor, a.y * factor}; }
  friend Point operator*(double factor, Point a) { return a * factor; }
  friend Point operator/(Point a, double divisor) { return {a.x / divisor, a.y / divisor}; }
  Point& operator+=(Point other) { return *this = *this + other; }
  Point& operator-=(Point other) { return *this = *this - other; }
};

inline double dot(Point a, Point b) {
  return a.x * b.x + a.y * b.y;
}
inline double cross(Point a, Point b) {
  return a.x * b.y - a.y * b.x;
}

/// The one length of the program. `std::hypot` differs between C libraries in the last bit, and later
/// choices hang on that bit.
inline double length(Point a) {
  return std::sqrt(a.x * a.x + a.y * a.y);
}
inline double distance(Point a, Point b) {
  return length(b - a);
}

/// The direction of a vector; (0, 0) for one of 1e-12 or shorter.
inline Point unit(Point a) {
  double size = length(a);
  return size > 1e-12 ? a / size : Point{};
}

inline bool is_finite(Point a) {
  return std::isfinite(a.x) && std::isfinite(a.y);
}

/// Ten metres, in 0.1 mm. No machine is as large, and a stray point farther away would ask for billions of
/// stitches.
inline constexpr double farthest_place = 100'000;

/// An open line.
using Polyline = std::vector<Point>;

/// A closed line: its last point joins its first one, which is not repeated.
using Ring = std::vector<Point>;

/// Outer boundaries and holes together, read under a `FillRule`.
using Shape = std::vector<Ring>;

enum class FillRule : unsigned char { NonZero, EvenOdd };

struct Box {
  Point min;
  Point max;
  friend bool operator==(const Box&, const Box&) = default;
};

}  // namespace purnel
