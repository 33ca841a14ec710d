#include "stitch/satin/rails/along_path.h"

#include <cmath>
#include <cstddef>

#include "geom/polyline.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/rail_folds.h"

namespace purnel {

namespace {

/// Pieces of 0.5 mm, or longer ones where a hostile line would give more than a million of them.
double piece_length(const Polyline& line) {
  return std::fmax(5, polyline_length(line) / 1'000'000);
}

/// Programs that round their numbers end a line beside its last point, or don't close it on its first. The
/// way that is left has any direction, and would make a spike or cut a notch.
constexpr double same_place = 0.1;

/// Two directions whose sum is shorter than this turn back by more than 151 degrees. There drawings cut off
/// the corner, which would be a spike. Lines that are drawn there and back turn by nearly 180, as numbers are
/// rounded; so do a line and the curve that leads back along it, whose first piece is a few degrees off.
constexpr double turned_back = 0.5;

/// Square to the path at a vertex, and longer in a corner so that the rails keep their distance from both
/// of its sides.
Point corner_normal(const Polyline& path, std::size_t i, bool wraps) {
  std::size_t last = path.size() - 1;
  Point in, out;
  if (i > 0) in = path[i] - path[i - 1];
  if (i < last) out = path[i + 1] - path[i];
  if (i == 0) in = wraps ? path[0] - path[last - 1] : out;
  if (i == last) out = wraps ? path[1] - path[0] : in;

  Point tangent = unit(in) + unit(out);
  tangent = length(tangent) < turned_back ? unit(out) : unit(tangent);
  Point segment = unit(i < last ? path[i + 1] - path[i] : in);
  double scale = std::fmin(1 / std::fmax(std::abs(dot(tangent, segment)), 0.5), 2);
  return Point{-tangent.y, tangent.x} * scale;
}

}  // namespace

Column column_along_path(std::span<const Point> points, bool closed, double width, double align,
                         Folds folds) {
  Column column;
  column.closed = closed && points.size() >= 3;
  if (!is_sewable(points)) return column;
  Polyline line(points.begin(), points.end());
  if (column.closed) line.push_back(line.front());
  drop_close_points(line, same_place);
  Polyline path = subdivide_polyline(line, piece_length(line));
  if (path.size() < 2) return column;

  double shift = (align - 0.5) * width;
  if (column.closed && signed_area(path) > 0) shift = -shift;
  double to_a = width / 2 - shift, to_b = width / 2 + shift;
  bool wraps = column.closed && path.size() != 2;

  column.rail_a.reserve(path.size());
  column.rail_b.reserve(path.size());
  for (std::size_t i = 0; i < path.size(); ++i) {
    Point normal = corner_normal(path, i, wraps);
    column.rail_a.push_back(path[i] + to_a * normal);
    column.rail_b.push_back(path[i] - to_b * normal);
  }
  std::vector<char> folded_a(path.size()), folded_b(path.size());
  if (folds == Folds::Closed) {
    folded_a = close_folds(path, wraps, to_a, column.rail_a);
    folded_b = close_folds(path, wraps, to_b, column.rail_b);
  }

  SyncPair along;
  column.syncs.reserve(path.size());
  for (std::size_t i = 1; i + 1 < path.size(); ++i) {
    along.along_a += distance(column.rail_a[i - 1], column.rail_a[i]);
    along.along_b += distance(column.rail_b[i - 1], column.rail_b[i]);
    if (!folded_a[i] && !folded_b[i]) column.syncs.push_back(along);
  }
  return column;
}

Column column_between(const Column& column, double ta, double tb) {
  Column part;
  part.closed = column.closed;
  for (const Rung& rung : sample_rungs(column, 5)) {
    part.rail_a.push_back(rung.a + ta * (rung.b - rung.a));
    part.rail_b.push_back(rung.a + tb * (rung.b - rung.a));
  }
  return part;
}

}  // namespace purnel
