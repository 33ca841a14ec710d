/*
 * Fits a line or a circle to points by least squares, and turns a circle's arc into cubics. Both
 * fits work relative to the mean of the points and report the largest deviation, leaving it to the
 * caller to judge whether that is good enough. For an arc, the points are then followed around the
 * fitted centre to find its start and signed sweep, from which the cubics are built.
 */
#include "tracer/curves/lines_and_arcs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "base/numbers.h"
#include "geom/angles.h"

namespace purnel {
namespace {

constexpr double pi = std::numbers::pi;
// As quarters these make 16 turns; a longer sweep is spread over the same number.
constexpr int most_cubics_on_arc = 64;

Point mean_of(std::span<const Point> points) {
  Point sum;
  for (Point point : points) sum += point;
  return sum / static_cast<double>(points.size());
}

/// Passes over what isn't a number.
template <class Deviation>
double largest_deviation(std::span<const Point> points, Deviation deviation_of) {
  double largest = 0;
  for (Point point : points) {
    double deviation = std::abs(deviation_of(point));
    if (deviation > largest) largest = deviation;
  }
  return largest;
}

using Column = std::array<double, 3>;

double determinant(const Column& a, const Column& b, const Column& c) {
  return a[0] * (b[1] * c[2] - b[2] * c[1]) - b[0] * (a[1] * c[2] - a[2] * c[1]) +
         c[0] * (a[1] * b[2] - a[2] * b[1]);
}

}  // namespace

std::optional<FittedLine> principal_axis(std::span<const Point> points) {
  if (points.size() < 2) return std::nullopt;
  Point centroid = mean_of(points);
  double xx = 0, xy = 0, yy = 0;
  for (Point point : points) {
    auto [x, y] = point - centroid;
    xx += x * x;
    xy += x * y;
    yy += y * y;
  }
  // The axis of greatest spread lies at half this angle. For (0, 0), (1, 1), (2, 2) the sums are
  // all 2, so atan2(4, 0) / 2 gives 45 degrees. Points that all coincide give angle 0 and
  // deviation 0.
  double angle = std::atan2(2 * xy, xx - yy) / 2;
  Point direction = {std::cos(angle), std::sin(angle)};
  // An axis has no sense of its own, so it is turned to point from the first point towards the
  // last.
  if (dot(direction, points.back() - points.front()) < 0) direction = -direction;
  double deviation =
      largest_deviation(points, [&](Point point) { return cross(direction, point - centroid); });
  if (!std::isfinite(deviation)) return std::nullopt;
  return FittedLine{centroid, direction, deviation};
}

std::optional<FittedCircle> fit_circle(std::span<const Point> points) {
  if (points.size() < 3) return std::nullopt;
  // The normal equations of 2x·a + 2y·b + c = x² + y² about the mean, solved by Cramer's rule.
  Point mean = mean_of(points);
  // The matrix is symmetric, so it doesn't matter that its columns are summed where rows might be
  // expected.
  Column of_a = {}, of_b = {}, of_c = {}, right_side = {};
  for (Point point : points) {
    Point centred = point - mean;
    Column terms = {2 * centred.x, 2 * centred.y, 1};
    auto add = [&](Column& column, double factor) {
      column = {column[0] + terms[0] * factor, column[1] + terms[1] * factor, column[2] + factor};
    };
    add(of_a, terms[0]);
    add(of_b, terms[1]);
    add(of_c, 1);
    add(right_side, dot(centred, centred));
  }
  double whole = determinant(of_a, of_b, of_c);
  // Points on one line leave the centre undetermined, and the determinant is then zero but for
  // rounding.
  if (std::abs(whole) < 1e-12) return std::nullopt;
  Point shift = {determinant(right_side, of_b, of_c) / whole, determinant(of_a, right_side, of_c) / whole};
  // The unknown c is r² less the squared shift, so the shift is added back. For (1, 0), (0, 1),
  // (-1, 0), (0, -1) the shift is 0 and c is 256 / 256, which gives radius 1.
  double squared_radius = dot(shift, shift) + determinant(of_a, of_b, right_side) / whole;
  // Written as a negation so that a NaN is refused too.
  if (!(squared_radius > 1e-12)) return std::nullopt;

  Point centre = mean + shift;
  double radius = std::sqrt(squared_radius);
  double deviation = largest_deviation(points, [&](Point point) { return distance(centre, point) - radius; });
  if (!std::isfinite(radius) || !std::isfinite(deviation)) return std::nullopt;
  return FittedCircle{centre, radius, deviation};
}

ArcAngles arc_sweep(std::span<const Point> points, Point centre) {
  auto angle_of = [&](Point point) { return std::atan2(point.y - centre.y, point.x - centre.x); };
  double start = angle_of(points.front());
  double before = start;
  double sweep = 0;
  for (Point point : points.subspan(1)) {
    double angle = angle_of(point);
    double change = angle - before;
    // Takes the shorter way round where `atan2` jumps: from 3.1 to -3.1 the change is -6.2, which
    // becomes about 0.08. This needs neighbouring points less than half a turn apart as seen from
    // the centre. The sum isn't wrapped, so it can pass a full turn.
    sweep += change > pi ? change - 2 * pi : change < -pi ? change + 2 * pi : change;
    before = angle;
  }
  return {start, start + sweep};
}

CubicChain arc_to_cubics(Point centre, double radius, double start_angle, double end_angle) {
  double sweep = end_angle - start_angle;
  // A full turn from any angle is four quarters, however its end was rounded.
  int count = std::clamp(to_count<int>(std::ceil(std::abs(sweep) / (pi / 2) - 1e-12)), 1, most_cubics_on_arc);
  double step = sweep / count;
  // The usual handle length for a circular arc, about 0.552 radii for a quarter turn. It is
  // negative for a negative step, which turns both handles to the direction of travel.
  double handle = 4.0 / 3 * std::tan(step / 4) * radius;
  CubicChain chain;
  for (int i = 0; i < count; ++i) {
    double angle = start_angle + i * step;
    Point from = {std::cos(angle), std::sin(angle)};
    Point to = {std::cos(angle + step), std::sin(angle + step)};
    Point start = centre + radius * from;
    Point end = centre + radius * to;
    chain.push_back({start, start + handle * left_of(from), end - handle * left_of(to), end});
  }
  return chain;
}

}  // namespace purnel
