/*
 * Replaces notches in a rail by chords in two passes. The first tests the inner vertices that turn
 * by at least 0.6 radians and gathers windows in vertex order; the second walks the rail once and
 * leaves out the vertices inside them. Both measure on the uncut rail, so no chord affects the
 * test of a later corner.
 */
#include "stitch/satin/skeleton/faces/rail_corners.h"

#include <cmath>
#include <optional>
#include <vector>

#include "geom/angles.h"
#include "geom/segment_index.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

/// A stretch of the rail, by arc lengths.
struct Window {
  double start, end;
};

/// The smallest window in which the corner shows as a notch.
std::optional<Window> notch_window(const RailTable& rail, std::size_t index, const SegmentIndex& other) {
  constexpr double least_depth = 1.5, lead = 2, within_60_degrees = 0.5;
  Point corner = rail.points[index];
  for (double half : {4, 8, 12, 16, 20}) {
    Window window{rail.lengths[index] - half, rail.lengths[index] + half};
    // The larger halves would run off the rail too, so the search ends here.
    if (window.start <= 0 || window.end >= rail.total()) break;
    Point from = point_at_length(rail, window.start), to = point_at_length(rail, window.end);
    double depth = distance_to_segment(corner, from, to);
    if (depth < least_depth || depth > half) continue;
    Point before = unit(from - point_at_length(rail, window.start - lead));
    Point after = unit(point_at_length(rail, window.end + lead) - to);
    // The leads just outside the window show whether the rail goes on as before. In a right-angled
    // notch with legs 10 long, halves 4 and 8 still measure along the legs and give a dot product
    // of 0; at 12 the leads lie beyond it.
    if (dot(before, after) <= within_60_degrees || dot(before, unit(to - from)) <= within_60_degrees)
      continue;
    if (other.distance_to(corner) < std::fmin(other.distance_to(from), other.distance_to(to)) - 1)
      return window;
  }
  return std::nullopt;
}

/// A window that begins within the one before only lengthens it.
Polyline with_chords(const RailTable& rail, const std::vector<Window>& windows) {
  Polyline result;
  auto add = [&result](Point point) {
    if (result.empty() || distance(result.back(), point) > 1e-6) result.push_back(point);
  };
  double covered = 0;
  std::size_t next = 0;
  auto add_points_up_to = [&](double along) {
    for (; next < rail.points.size() && rail.lengths[next] <= along; ++next)
      if (rail.lengths[next] >= covered) add(rail.points[next]);
  };
  for (Window window : windows) {
    // After windows 10 to 18 and 15 to 27 the only chord is from 10 to 18; the vertices before 27
    // are dropped, and the next one kept is at 27 or later.
    if (covered <= window.start) {
      add_points_up_to(window.start);
      add(point_at_length(rail, window.start));
      add(point_at_length(rail, window.end));
    }
    covered = std::fmax(covered, window.end);
  }
  add_points_up_to(rail.total());
  return result;
}

}  // namespace

Polyline cut_rail_corners(const Polyline& rail, const Polyline& other) {
  constexpr double least_turn = 0.6;
  RailTable table = rail_table(rail);
  SegmentIndex opposite;
  opposite.add_line(other);
  std::vector<Window> windows;
  for (std::size_t i = 1; i + 1 < rail.size(); ++i) {
    if (angle_between(unit(rail[i] - rail[i - 1]), unit(rail[i + 1] - rail[i])) < least_turn) continue;
    if (std::optional<Window> window = notch_window(table, i, opposite)) windows.push_back(*window);
  }
  return windows.empty() ? rail : with_chords(table, windows);
}

}  // namespace purnel
