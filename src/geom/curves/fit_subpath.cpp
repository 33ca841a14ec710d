/*
 * Turns a polyline into a Bezier subpath in four steps: it drops repeated points, measures the
 * turn at each one left, picks the corners, and fits every run between two corners on its own.
 * Corners stay sharp because neighbouring runs share only a point, not a tangent. A ring is fitted
 * as a chain that returns to its first point, and its doubled node is folded into one at the end.
 */
#include "geom/curves/fit_subpath.h"

#include <cmath>
#include <numbers>
#include <vector>

#include "geom/curves/fit_run.h"
#include "geom/curves/measured_path.h"
#include "geom/repeats.h"

namespace purnel {
namespace {

constexpr double same_place = 1e-9;
constexpr double sure_corner_degrees = 75;

/// In degrees; 0 at the ends of an open line.
std::vector<double> turn_angles(const Polyline& line, bool closed) {
  const std::size_t count = line.size();
  std::vector<double> angles(count);
  for (std::size_t i = 0; i < count; ++i) {
    if (!closed && (i == 0 || i + 1 == count)) continue;
    angles[i] = turn_angle_at(line[(i + count - 1) % count], line[i], line[(i + 1) % count]) *
                (180 / std::numbers::pi);
  }
  return angles;
}

/// A tight curve turns much at every point; a corner stands out from its neighbours. Ends count as corners.
std::vector<std::size_t> corner_indices(const std::vector<double>& angles, bool closed, double threshold) {
  const std::size_t count = angles.size();
  std::vector<std::size_t> corners;
  for (std::size_t i = 0; i < count; ++i) {
    if (!closed && (i == 0 || i + 1 == count)) {
      corners.push_back(i);
      continue;
    }
    const double neighbours = std::fmax(angles[(i + count - 1) % count], angles[(i + 1) % count]);
    // With a threshold of 60, a turn of 40 is above 30 and counts beside a neighbour of 20, since
    // 1.5 * 20 = 30, but not beside one of 30, which asks for 45. The cap keeps the first bound at
    // 37.5 or less.
    const bool stands_out =
        angles[i] > std::fmin(threshold, sure_corner_degrees) / 2 && angles[i] >= 1.5 * neighbours;
    if (angles[i] > sure_corner_degrees || stands_out) corners.push_back(i);
  }
  return corners;
}

std::vector<FitCubic> fit_runs(const Polyline& line, bool closed, std::vector<std::size_t> corners,
                               double tolerance) {
  std::optional<Point> seam;  // the tangent on both sides of it, in a ring without corners
  if (corners.empty()) {
    // A smooth ring has to be cut somewhere. The direction from the last point to the second
    // serves as tangent on both sides of point 0, so that the cut doesn't show as a corner.
    seam = direction_of(line[1] - line.back());
    corners.push_back(0);
  }
  // Adds the run across the seam: corners 2 and 5 of 8 points become 2, 5 and 10, and the indices
  // from 8 on wrap around below. A single corner gives one run all the way round.
  if (closed) corners.push_back(corners.front() + line.size());
  std::vector<FitCubic> cubics;
  for (std::size_t i = 1; i < corners.size(); ++i) {
    Polyline run;
    for (std::size_t k = corners[i - 1]; k <= corners[i]; ++k) run.push_back(line[k % line.size()]);
    fit_run(run, seam, seam, tolerance, cubics);
  }
  return cubics;
}

}  // namespace

std::optional<BezierSubpath> fit_bezier_subpath(std::span<const Point> points, bool closed, double tolerance,
                                                double corner_degrees) {
  const Polyline line =
      closed ? ring_without_repeats(points, same_place) : without_repeats(points, same_place);
  if (line.size() < (closed ? 3u : 2u)) return std::nullopt;
  const std::vector<std::size_t> corners = corner_indices(turn_angles(line, closed), closed, corner_degrees);
  BezierSubpath subpath = subpath_along(fit_runs(line, closed, corners, tolerance));
  if (!closed) return subpath;
  // The last node repeats the first, so fewer than 3 would leave a ring of a single node.
  if (subpath.nodes.size() < 3) return std::nullopt;
  // The closing segment arrives at the last node; its handle must move to the first before that
  // node is dropped.
  subpath.nodes.front().h_in = subpath.nodes.back().h_in;
  subpath.nodes.pop_back();
  subpath.closed = true;
  return subpath;
}

}  // namespace purnel
