#include "stitch/satin/rails/along_path.h"

#include <cmath>
#include <cstddef>
#include <ranges>
#include <utility>
#include <vector>

#include "geom/angles.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/pen_end.h"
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

/// The directions in which a path comes to a vertex and leaves it.
struct Bend {
  Point in;
  Point out;

  bool turns_left() const { return cross(in, out) > 0; }

  /// By more than 151 degrees. There drawings cut off a sharp corner, which would be a spike. Lines that are
  /// drawn there and back turn by nearly 180, as numbers are rounded; so do a line and the curve that leads
  /// back along it, whose first piece is a few degrees off.
  bool turns_back() const { return length(in + out) < 0.5; }

  /// Flat where a sharp corner would reach too far.
  LineJoin join(const PenMarks& marks) const {
    const double reach = 2 / length(in + out);
    const bool is_cut = marks.corners == LineJoin::Miter && reach > marks.miter_limit && !turns_back();
    return is_cut ? LineJoin::Bevel : marks.corners;
  }

  /// Square to the path, and longer in a corner so that the rails keep their distance from both of its sides.
  Point normal() const {
    const Point tangent = turns_back() ? out : unit(in + out);
    return left_of(tangent) / std::fmax(std::abs(dot(tangent, out)), 0.5);
  }
};

Bend bend_at(const Polyline& path, std::size_t i, bool wraps) {
  const std::size_t last = path.size() - 1;
  auto from = [&path](std::size_t vertex) { return unit(path[vertex + 1] - path[vertex]); };
  return {from(i > 0 ? i - 1 : wraps ? last - 1 : 0), from(i < last ? i : wraps ? 0 : last - 1)};
}

/// The outer side of a round or flat corner, from square to its first side to square to its second. The place
/// in the middle of the list is that of the corner. Empty where a sharp corner looks the same, as in a curve.
Polyline blunt_corner(Point vertex, const Bend& bend, double to_left, LineJoin join) {
  constexpr double least_point = 0.5;
  const double point = (length(bend.normal()) - 1) * std::abs(to_left);
  const bool is_round_tip = bend.turns_back() && join == LineJoin::Round;
  if (join == LineJoin::Miter || (point < least_point && !is_round_tip)) return {};
  const Point from = to_left * left_of(bend.in), to = to_left * left_of(bend.out);
  if (join == LineJoin::Bevel) return {vertex + from, vertex + (from + to) / 2, vertex + to};
  constexpr int steps = 8;
  Polyline arc;
  for (int i = 0; i <= steps; ++i) {
    const double angle = turn_angle(bend.in, bend.out) * i / steps;
    arc.push_back(vertex + std::cos(angle) * from + std::sin(angle) * left_of(from));
  }
  return arc;
}

/// Gathers the rungs of a column, in order.
class ColumnBuilder {
 public:
  explicit ColumnBuilder(std::size_t about) {
    column_.rail_a.reserve(about);
    column_.rail_b.reserve(about);
    column_.syncs.reserve(about);
  }

  /// Stitches follow the rungs that are tied, and turn evenly between them.
  void add(const Rung& rung, bool is_tied = true) {
    if (!column_.rail_a.empty()) {
      along_.along_a += distance(column_.rail_a.back(), rung.a);
      along_.along_b += distance(column_.rail_b.back(), rung.b);
      if (is_tied) column_.syncs.push_back(along_);
      last_is_tied_ = is_tied;
    }
    column_.rail_a.push_back(rung.a);
    column_.rail_b.push_back(rung.b);
  }

  Column take() {
    if (last_is_tied_) column_.syncs.pop_back();  // the end of a column is never stored
    return std::move(column_);
  }

 private:
  Column column_;
  SyncPair along_;
  bool last_is_tied_ = false;
};

}  // namespace

Column column_along_path(std::span<const Point> points, bool closed, double width, double align, Folds folds,
                         PenMarks marks) {
  if (closed && points.size() < 3) {  // there and back
    closed = false;
    marks.start = marks.end = marks.turn();
  }
  Column nothing;
  nothing.closed = closed;
  if (!is_sewable(points)) return nothing;
  Polyline line(points.begin(), points.end());
  if (closed) line.push_back(line.front());
  drop_close_points(line, same_place);
  const Polyline path = subdivide_polyline(line, piece_length(line));
  if (path.size() < 2) return nothing;

  double shift = (align - 0.5) * width;
  if (closed && signed_area(path) > 0) shift = -shift;
  const double to_a = width / 2 - shift, to_b = width / 2 + shift;
  const bool wraps = closed && path.size() != 2;
  const std::size_t last = path.size() - 1;

  std::vector<Bend> bends;
  Polyline rail_a, rail_b;
  for (std::size_t i = 0; i <= last; ++i) {
    const Point normal = bends.emplace_back(bend_at(path, i, wraps)).normal();
    rail_a.push_back(path[i] + to_a * normal);
    rail_b.push_back(path[i] - to_b * normal);
  }
  const Rung first_rung{rail_a.front(), rail_b.front()}, last_rung{rail_a.back(), rail_b.back()};
  std::vector<char> folded_a(path.size()), folded_b(path.size());
  if (folds == Folds::Closed) {
    folded_a = close_folds(path, wraps, to_a, rail_a);
    folded_b = close_folds(path, wraps, -to_b, rail_b);
  }

  ColumnBuilder column(path.size());
  if (!closed) {
    const std::vector<Rung> start = pen_end(first_rung, -width / 2 * bends.front().out, marks.start);
    for (const Rung& rung : start | std::views::reverse) column.add(rung);
  }
  for (std::size_t i = 0; i <= last; ++i) {
    const Rung rung{rail_a[i], rail_b[i]};
    const bool turns_left = bends[i].turns_left();
    const Polyline corner = blunt_corner(path[i], bends[i], turns_left ? -to_b : to_a, bends[i].join(marks));
    if (corner.empty()) {
      column.add(rung, !folded_a[i] && !folded_b[i]);
      continue;
    }
    // Where the line turns back, the rungs turn on its tip.
    const Point inside = bends[i].turns_back() ? path[i] : turns_left ? rung.a : rung.b;
    // A ring begins and ends in the middle of its corner.
    const std::size_t middle = corner.size() / 2;
    for (std::size_t k = i == 0 ? middle : 0; k < (i == last ? middle + 1 : corner.size()); ++k)
      column.add(turns_left ? Rung{inside, corner[k]} : Rung{corner[k], inside}, false);
  }
  if (!closed) {
    for (const Rung& rung : pen_end(last_rung, width / 2 * bends.back().out, marks.end)) column.add(rung);
  }
  Column result = column.take();
  result.closed = closed;
  return result;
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
