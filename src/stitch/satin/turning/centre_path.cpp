/*
 * Resamples a line at even steps and smooths it, and looks up places on the result by arc length.
 * For an open line the ends can first be cut off and replaced by arcs fitted to what remains,
 * after which the line goes through the same resampling. The even spacing matters to the lookup,
 * which finds a segment by dividing by the step instead of searching.
 */
#include "stitch/satin/turning/centre_path.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "base/numbers.h"
#include "geom/angles.h"
#include "geom/polyline.h"
#include "geom/smoothing.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// The ends of `count` steps along the line.
Polyline even_points(const RailTable& line, double start, double step, std::size_t count) {
  Polyline points;
  for (std::size_t i = 0; i <= count; ++i)
    points.push_back(point_at_length(line, start + static_cast<double>(i) * step));
  return points;
}

// What `arc_extension` bends a line's continuation by.
struct FittedCircle {
  Point centre;
  double radius = 0;
};

/// By least squares. None for points on a line, judged by their own spread: the tracer's `fit_circle`, which
/// works in pixels, has a fixed limit and would give nearly straight ends a huge circle.
std::optional<FittedCircle> fit_circle(std::span<const Point> points) {
  double count = static_cast<double>(points.size());
  Point mean;
  for (Point point : points) mean += point;
  mean = mean / count;
  // Sums over offsets from the mean, which make the linear terms vanish and leave two equations
  // for the centre. Four points at distance 1 round (5, 0) give xx = yy = 2 and xr = yr = 0, so
  // the centre is the mean and the radius is the root of 4 / 4, which is 1.
  double xx = 0, yy = 0, xy = 0, xr = 0, yr = 0, rr = 0;
  for (Point point : points) {
    Point off = point - mean;
    double square = dot(off, off);
    xx += off.x * off.x;
    yy += off.y * off.y;
    xy += off.x * off.y;
    xr += off.x * square;
    yr += off.y * square;
    rr += square;
  }
  double determinant = xx * yy - xy * xy;
  // The determinant is compared with the squared spread, so the test doesn't depend on the scale.
  // The small floor also catches points that all coincide.
  if (std::abs(determinant) <= 1e-9 * std::fmax((xx + yy) * (xx + yy), 1e-12)) return std::nullopt;
  Point to_centre = Point{yy * xr - xy * yr, xx * yr - xy * xr} / (2 * determinant);
  return FittedCircle{mean + to_centre, std::sqrt(dot(to_centre, to_centre) + rr / count)};
}

struct ArcRules {
  std::size_t fitted = 0;  // how many of the line's last points tell the arc
  std::size_t count = 0;   // of new points
  double step = 0;
  double least_radius = 0;
  double straight_radius = 0;  // from here on an arc is a straight line
};

/// The points that carry a line on beyond its last one.
Polyline arc_extension(const Polyline& line, const ArcRules& rules) {
  // Needs two points at least, and no fewer than `rules.fitted`.
  Point at = line.back(), direction = unit(at - line[line.size() - 2]);
  double turn = 0;
  std::optional<FittedCircle> circle = fit_circle(std::span(line).last(rules.fitted));
  if (circle && circle->radius < rules.straight_radius && distance(circle->centre, at) > 1e-6) {
    // A centre on the left gives a positive turn, which bends the line to the left. The lower
    // limit on the radius keeps a tight fit from curling the extension up.
    double side = cross(direction, circle->centre - at) > 0 ? 1 : -1;
    turn = side * rules.step / std::fmax(circle->radius, rules.least_radius);
  }
  Polyline points;
  for (std::size_t i = 0; i < rules.count; ++i) {
    // The direction turns before each step by step / radius: 0.05 radians for a step of 1 on a
    // radius of 20. A turn of zero goes straight on.
    direction = std::cos(turn) * direction + std::sin(turn) * left_of(direction);
    at += rules.step * direction;
    points.push_back(at);
  }
  return points;
}

}  // namespace

std::optional<CentrePath> resample_smooth(std::span<const Point> line, bool closed, double step) {
  if (line.empty()) return std::nullopt;
  Polyline whole(line.begin(), line.end());
  if (closed) whole.push_back(line.front());
  RailTable table = rail_table(whole);
  if (!(step > 0 && table.total() >= 1e-6)) return std::nullopt;

  // The step is adjusted to fit a whole number of times: a length of 10 with a step of 3 gets
  // three steps of 3.33. The minimum gives an open path its three points and a closed one six.
  double count = std::fmax(std::round(table.total() / step), closed ? 6 : 2);
  CentrePath path{.points = {}, .step = table.total() / count, .closed = closed};
  path.points = even_points(table, 0, path.step, to_count<std::size_t>(count));
  // The last point repeats the first, which was appended above to include the closing segment.
  if (closed) path.points.pop_back();
  constexpr int passes = 4;
  if (closed) {
    smooth_all_round(path.points, passes);
  } else {
    smooth_between_ends(path.points, passes);
  }
  return path;
}

Point path_point(const CentrePath& path, double along) {
  std::size_t count = path.points.size();
  double place = along / path.step;
  if (path.closed) place = within_turn(place, static_cast<double>(count));
  // An open path's index stops at the last segment, so a place beyond the end is extrapolated from
  // it. With 5 points and a step of 2, along = 10 gives place 5 and i = 3, one step past the last
  // point. On a closed path the last segment leads back to point 0.
  std::size_t i = std::min(to_count<std::size_t>(place), count - (path.closed ? 1 : 2));
  return path.points[i] + (place - static_cast<double>(i)) * (path.points[(i + 1) % count] - path.points[i]);
}

std::optional<CentrePath> extend_centre_path(std::span<const Point> line, bool closed, double step,
                                             double width) {
  // A line shorter than three trims would keep too little to tell an arc from, so its ends stay as
  // they are.
  double trim = 0.6 * width, whole = polyline_length(line);
  if (closed || whole < 3 * trim || line.size() < 3 || !(step > 0))
    return resample_smooth(line, closed, step);

  // With a width of 10, a length of 60 and a step of 2, the trim is 6 and the middle 48 long, in
  // 24 steps of 2. Each end then regrows by 3 points.
  double count = std::fmax(std::ceil((whole - 2 * trim) / step), 2), spacing = (whole - 2 * trim) / count;
  Polyline middle = even_points(rail_table(line), trim, spacing, to_count<std::size_t>(count));
  std::size_t regrown = to_count<std::size_t>(std::ceil(trim / spacing));
  ArcRules rules{.fitted = std::clamp<std::size_t>(regrown, 3, middle.size()),
                 .count = regrown,
                 .step = spacing,
                 .least_radius = 1.5 * trim,
                 .straight_radius = 50 * trim};
  // The middle is passed backwards to grow its start. The new points run outwards, so they are
  // reversed before the middle is appended.
  Polyline extended = arc_extension({middle.rbegin(), middle.rend()}, rules);
  std::ranges::reverse(extended);
  std::ranges::copy(middle, std::back_inserter(extended));
  std::ranges::copy(arc_extension(middle, rules), std::back_inserter(extended));
  return resample_smooth(extended, false, step);
}

}  // namespace purnel
