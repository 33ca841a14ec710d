#include "stitch/lines/blanket_stitch.h"

#include <vector>

#include "base/budget.h"
#include "geom/angles.h"
#include "geom/polyline.h"
#include "geom/segment.h"

namespace purnel {

namespace {

constexpr double same_place = 1e-6;

/// Near enough to an edge to be inside the thinnest shape that anybody draws.
constexpr double just_beside = 0.01;

using Section = std::vector<PathSample>;

Polyline cleaned_path(std::span<const Point> line, bool closed) {
  Polyline path;
  for (Point point : line) {
    if (path.empty() || distance(path.back(), point) >= same_place) path.push_back(point);
  }
  if (closed && path.size() > 2 && distance(path.back(), path.front()) > same_place)
    path.push_back(path.front());
  return path;
}

/// A turn of more than 35°.
bool is_corner(Point before, Point at, Point after) {
  return dot(unit(at - before), unit(after - at)) < 0.82;
}

/// The places of the prongs from corner to corner. Corners too near to the last one, or to the end, are none.
std::vector<Section> sections_of(std::span<const Point> path, double spacing) {
  std::vector<Section> sections;
  double total = polyline_length(path);
  double along = 0, last_corner = 0;
  std::size_t start = 0;
  for (std::size_t i = 1; i < path.size(); ++i) {
    along += distance(path[i - 1], path[i]);
    bool has_room = along - last_corner >= spacing / 2 && total - along >= spacing / 2;
    if (i + 1 < path.size() && !(has_room && is_corner(path[i - 1], path[i], path[i + 1]))) continue;
    Section section = resample_polyline(path.subspan(start, i - start + 1), spacing);
    if (section.size() >= 2) sections.push_back(std::move(section));
    start = i;
    last_corner = along;
  }
  return sections;
}

/// The direction halfway to that on the other side of a corner; its own where the line turns right back.
Point through_corner(Point own, Point other) {
  return length(own + other) < 1e-6 ? own : unit(own + other);
}

}  // namespace

Polyline blanket_stitches(std::span<const Point> line, bool closed, double spacing, double prong) {
  Polyline path = cleaned_path(line, closed);
  spend(3 * polyline_length(path) / spacing * steps_per_point);
  std::vector<Section> sections = sections_of(path, spacing);
  if (sections.empty()) return {};

  Polyline stitches;
  auto add_prong = [&](Point foot, Point direction) {
    stitches.insert(stitches.end(), {foot, foot + prong * left_of(direction), foot});
  };
  const PathSample &start = sections.front().front(), &end = sections.back().back();
  bool starts_in_corner = closed && path.size() > 3 && is_corner(path[path.size() - 2], path[0], path[1]);
  add_prong(start.point, starts_in_corner ? through_corner(start.direction, end.direction) : start.direction);
  for (std::size_t i = 0; i < sections.size(); ++i) {
    const Section& section = sections[i];
    for (std::size_t k = 1; k + 1 < section.size(); ++k) add_prong(section[k].point, section[k].direction);
    if (i + 1 == sections.size()) break;
    add_prong(section.back().point,
              through_corner(section.back().direction, sections[i + 1].front().direction));
  }
  if (closed) {
    stitches.push_back(end.point);  // its prong is the first one
  } else {
    add_prong(end.point, end.direction);
  }
  return stitches;
}

double inside_side(const WindingIndex& shape, std::span<const Point> ring) {
  // Beside a sharp corner both sides are outside. The middle of the longest edge is farthest from any.
  Segment longest;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Segment edge{ring[i], ring[(i + 1) % ring.size()]};
    if (distance(edge.from, edge.to) > distance(longest.from, longest.to)) longest = edge;
  }
  if (longest.from == longest.to) return 1;
  Point probe = (longest.from + longest.to) / 2 + just_beside * left_of(unit(longest.to - longest.from));
  return shape.contains(probe) ? 1 : -1;
}

}  // namespace purnel
