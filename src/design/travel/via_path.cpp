/*
 * Turns a drawn way into a Bezier path, flattens it stretch by stretch into lines, and can replace
 * its first and last stretch by the shortest straight ways to the drawn part. Points closer
 * together than `same_place` are merged throughout, so that lines have no segments without length.
 */
#include "design/travel/via_path.h"

#include "geom/segment.h"

namespace purnel {

namespace {

constexpr double same_place = 1e-9;

void append_apart(Polyline& line, Point point) {
  if (line.empty() || distance(line.back(), point) >= same_place) line.push_back(point);
}

/// A place on a line: a point on the segment that starts at `segment`.
struct Place {
  std::size_t segment = 0;
  Point point;
};

/// The place nearest to `target`, not before `from`. A later one has to be really nearer.
Place nearest_place(const Polyline& line, Point target, Place from) {
  Place best = from;
  double best_distance = distance(target, from.point);
  // The search starts at `from` itself, and in its segment only the rest behind it counts, so an
  // exit never comes before the entry.
  for (std::size_t i = from.segment; i + 1 < line.size(); ++i) {
    Point start = i == from.segment ? from.point : line[i];
    Point foot = start + nearest_fraction(target, start, line[i + 1]) * (line[i + 1] - start);
    double away = distance(target, foot);
    if (away < best_distance - 1e-6) {
      best = {i, foot};
      best_distance = away;
    }
  }
  return best;
}

}  // namespace

BezierSubpath bezier_from_relative(Point from, std::span<const LinePoint> via, Point to) {
  BezierSubpath path;
  path.nodes.push_back({from, from, from});
  for (const LinePoint& point : via) {
    // From mm to units of 0.1 mm: 2.5 becomes 25. Handles are scaled first and then set out from
    // their node.
    Point place{10 * point.x, 10 * point.y};
    path.nodes.push_back({place, place + 10 * point.h_in, place + 10 * point.h_out});
  }
  path.nodes.push_back({to, to, to});
  return path;
}

std::vector<Polyline> segment_polylines(std::span<const BezierNode> nodes) {
  std::vector<Polyline> lines;
  for (std::size_t i = 0; i + 1 < nodes.size(); ++i) {
    BezierPath stretch{{{nodes[i], nodes[i + 1]}, false}};
    std::vector<FlatSubpath> flat = flatten_bezier_path(stretch);
    if (flat.empty()) continue;
    Polyline line;
    for (Point point : flat.front().points) append_apart(line, point);
    if (line.size() > 1) lines.push_back(std::move(line));
  }
  return lines;
}

std::vector<Polyline> cut_to_nearest(const std::vector<Polyline>& drawn, Point from, Point to) {
  if (drawn.size() <= 2) return drawn;
  Polyline middle;
  for (std::size_t i = 1; i + 1 < drawn.size(); ++i) {
    for (Point point : drawn[i]) append_apart(middle, point);
  }
  // `front` needs a point in the middle; lines from `segment_polylines` have at least two each.
  Place entry = nearest_place(middle, from, {0, middle.front()});
  Place exit = nearest_place(middle, to, entry);

  Polyline between{entry.point};
  // An entry on segment 0 and an exit on segment 2 have points 1 and 2 between them; on the same
  // segment there are none.
  for (std::size_t i = entry.segment + 1; i <= exit.segment; ++i) append_apart(between, middle[i]);
  append_apart(between, exit.point);
  std::vector<Polyline> cut;
  for (Polyline& line : std::vector<Polyline>{{from, entry.point}, between, {exit.point, to}}) {
    // Leaves out an end that already lies on the drawn part, and the middle when entry and exit
    // fall together.
    if (line.size() > 1 && distance(line[0], line[1]) >= same_place) cut.push_back(std::move(line));
  }
  return cut;
}

}  // namespace purnel
