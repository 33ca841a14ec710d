/*
 * Judges a column by sampling rungs across it and testing their widths, their inner points and
 * their neighbours against the shape. `column_acceptable` and `column_at_least_as_good` both join
 * `column_fits_shape` with `rungs_cross`, with different tolerances; the second also compares
 * `count_rungs_outside` with that of a reference. Lengths are in tenths of a millimetre. Nothing
 * is kept between calls, so each test samples the column again at its own spacing.
 */
#include "stitch/satin/judging/column_quality.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "base/numbers.h"
#include "geom/segment.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/single_column.h"

namespace purnel {

namespace {

double width_of(const Rung& rung) {
  return distance(rung.a, rung.b);
}

/// Whether some inner point of the rung is outside by `margin` or more.
bool leaves_shape(const ShapeProbe& shape, const Rung& rung, double margin) {
  return std::ranges::any_of(quarter_points(rung), [&](Point point) {
    // The distance has no sign and is also large deep inside, so it counts only together with
    // `contains`. With a margin of 0 any point outside is enough and the distance isn't looked up.
    return !shape.contains(point) && (margin == 0 || shape.distance_to_edge(point) > margin);
  });
}

constexpr double on_outline = 1;

/// The direction of the outline at a point that lies on it.
std::optional<Point> outline_direction(const ShapeProbe& shape, Point point) {
  std::optional<Point> direction;
  double nearest = 0;
  shape.edges().near_point(point, on_outline, [&](std::size_t i) {
    const Segment& edge = shape.edges()[i];
    double away = distance_to_segment(point, edge.from, edge.to);
    // The nearest edge wins, and the first one seen on a tie. Edges of almost no length are passed
    // over, as they have no direction to give.
    if (away > on_outline || (direction && !(away < nearest)) || distance(edge.from, edge.to) < 1e-9) return;
    direction = unit(edge.to - edge.from);
    nearest = away;
  });
  return direction;
}

bool lies_along_edge(const ShapeProbe& shape, const Rung& rung) {
  if (width_of(rung) < 10 || outline_direction(shape, middle(rung))) return false;
  // An end that is off the outline adds a zero vector, so the other end decides alone. With both
  // off, `along` is zero and the rung doesn't count.
  Point at_a = outline_direction(shape, rung.a).value_or(Point{});
  Point at_b = outline_direction(shape, rung.b).value_or(Point{});
  // The two sides of a stroke often run in opposite directions and would cancel out in a sum.
  // Directions (1, 0) and (-1, 0) have a negative product, so they are subtracted and give (2, 0).
  Point along = dot(at_a, at_b) < 0 ? at_a - at_b : at_a + at_b;
  return length(along) > 1e-6 && std::abs(dot(unit(along), unit(rung.b - rung.a))) > 0.5;
}

}  // namespace

std::array<Point, 3> quarter_points(const Rung& rung) {
  Point across = rung.b - rung.a;
  return {rung.a + 0.25 * across, rung.a + 0.5 * across, rung.a + 0.75 * across};
}

std::size_t count_rungs_outside(const ShapeProbe& shape, const Column& column) {
  std::vector<Rung> rungs = sample_rungs(column, 4);
  // Without an inner rung there is nothing to test, and for an empty list the range below would be
  // invalid.
  if (rungs.size() < 3) return 0;
  return static_cast<std::size_t>(std::count_if(rungs.begin() + 1, rungs.end() - 1, [&](const Rung& rung) {
    return width_of(rung) > 1 && leaves_shape(shape, rung, 0.5);
  }));
}

std::size_t count_rungs_outside(const ShapeProbe& shape, std::span<const Column> columns) {
  std::size_t outside = 0;
  for (const Column& column : columns) outside += count_rungs_outside(shape, column);
  return outside;
}

std::size_t count_rungs_along_edges(const ShapeProbe& shape, const Column& column) {
  std::size_t along = 0;
  for (const Rung& rung : sample_rungs(column, 3)) along += lies_along_edge(shape, rung);
  return along;
}

bool rungs_cross(const Column& column) {
  std::vector<Rung> rungs = sample_rungs(column, 4);
  for (std::size_t i = 1; i < rungs.size(); ++i) {
    const Rung &r = rungs[i - 1], &s = rungs[i];
    std::optional<LineCrossing> crossing = crossing_of({r.a, r.b}, {s.a, s.b}, 1e-9);
    if (!crossing) continue;
    // These are fractions of each rung's length. A crossing at 0.3 of a rung 20 wide lies 6 from
    // its nearer end; it has to be more than 2 on both rungs.
    auto [on_r, on_s] = *crossing;
    // Rungs that fan out from one point do meet, but not between their ends.
    if (std::fmin(on_r, 1 - on_r) * width_of(r) > 2 && std::fmin(on_s, 1 - on_s) * width_of(s) > 2)
      return true;
  }
  return false;
}

bool column_fits_shape(const Column& column, const ShapeProbe& shape, const SegmentIndex& edges,
                       std::size_t exceptions, double limit) {
  constexpr double spacing = 8;
  std::vector<Rung> rungs = sample_rungs(column, spacing);
  std::size_t count = rungs.size();
  if (count < 2) return false;

  std::vector<double> widths;
  for (const Rung& rung : rungs) widths.push_back(width_of(rung));
  if (std::any_of(widths.begin(), widths.end(), [](double width) { return width > widest_column; }))
    return false;
  std::vector<double> sorted = widths;
  std::sort(sorted.begin(), sorted.end(), total_less);
  // For an even number of rungs this is the upper of the two middle widths.
  double median = sorted[count / 2];
  // The limit spares thin columns. With a limit of 12 and a median of 3, widths up to 12 pass;
  // with a median of 10, up to 30.
  if (sorted.back() > std::fmax(3 * median, limit)) return false;

  std::size_t bridges = 0, outside = 0;
  // About half a median width at each end is exempt from the bridge test, as a rung's middle there
  // can be near the edge that closes the stroke. A median of 40 gives 2.5, rounded up to 3; of 20
  // rungs, those from 4 to 15 are then tested.
  std::size_t skip = to_count<std::size_t>(std::ceil(median * 0.5 / spacing));
  for (std::size_t i = 0; i < count; ++i) {
    bool away_from_ends = i > skip && i + skip + 2 <= count;
    // In the middle of an even stroke a rung is about twice as wide as its middle is far from the
    // edge. A ratio above 3.6 tells of an edge much closer: for a width of 36, one less than 10
    // away.
    if (away_from_ends && widths[i] > 6 && widths[i] > 3.6 * edges.distance_to(middle(rungs[i]))) ++bridges;
    if (i > 0 && i + 1 < count && widths[i] > 1 && leaves_shape(shape, rungs[i], 0)) ++outside;
  }
  // Taking the smaller number keeps the unsigned count from wrapping below zero.
  bridges -= std::min(bridges, exceptions);
  // Of 40 rungs, 4 may bridge a gap and 2 may be outside.
  return static_cast<double>(bridges) <= 0.1 * static_cast<double>(count) &&
         static_cast<double>(outside) <= 0.06 * static_cast<double>(count);
}

bool column_acceptable(const ShapeProbe& shape, const Column& column) {
  // The sampled tests don't apply to closed columns; they pass as they are.
  if (column.closed) return true;
  return column_fits_shape(column, shape, shape.edges(), 0, 12) && !rungs_cross(column);
}

bool column_at_least_as_good(const ShapeProbe& shape, const Column& candidate, const Column& reference) {
  // Looser than `column_acceptable`, with three bridges forgiven and a width limit of 20, but no
  // more rungs may leave the shape than in the reference.
  return column_fits_shape(candidate, shape, shape.edges(), 3, 20) && !rungs_cross(candidate) &&
         count_rungs_outside(shape, candidate) <= count_rungs_outside(shape, reference);
}

}  // namespace purnel
