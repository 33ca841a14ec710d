/*
 * Turns a fraction of an outline's length into a point, and makes closed lines begin at such a
 * point. measured_path and sewn_ring have to pick the same line or ring, or a position would be
 * measured on one and applied to another.
 */
#include "design/objects/outline_point.h"

#include <algorithm>
#include <cmath>

#include "geom/arc_length.h"
#include "geom/polyline.h"
#include "geom/ring.h"

namespace purnel {

namespace {

// In units of 0.1 mm: a start this near to an existing point uses that point, so no tiny stitch
// arises.
constexpr double same_place = 0.1;

Polyline measured_path(const ObjectOutline& outline) {
  if (!outline.is_area()) {
    for (const LinePath& line : outline.lines) {
      if (line.points.size() < 2) continue;
      Polyline path = line.points;
      // The first point is repeated so that the closing stretch counts towards the length.
      if (line.closed && path.back() != path.front()) path.push_back(path.front());
      return path;
    }
    return {};
  }
  const Ring* largest = largest_ring(outline.rings);
  if (!largest) return {};
  Polyline path = *largest;
  if (path.back() != path.front()) path.push_back(path.front());
  return path;
}

/// The closed line that the object's positions are measured on, if it is sewn along that.
Polyline* sewn_ring(DesignObject& object) {
  ObjectOutline& outline = object.outline;
  if (!outline.is_area()) {
    auto line = std::ranges::find_if(outline.lines, [](const LinePath& l) { return l.points.size() >= 2; });
    return line != outline.lines.end() && line->closed && !line->dot ? &line->points : nullptr;
  }
  StitchKind kind = kind_of(object.params);
  bool is_border = kind == StitchKind::Satin && object.params.border == true;
  if (!is_border && kind != StitchKind::Run && kind != StitchKind::Blanket && kind != StitchKind::Applique)
    return nullptr;
  const Ring* largest = largest_ring(outline.rings);
  return largest ? &outline.rings[static_cast<std::size_t>(largest - outline.rings.data())] : nullptr;
}

void begin_at(Polyline& ring, double fraction) {
  if (ring.back() != ring.front()) ring.push_back(ring.front());
  std::vector<double> along = arc_lengths(ring, false);
  double place = within_turn(fraction, 1) * along.back();
  // The first point beyond the start becomes the front. On a square with sides of 10, fraction 0.3
  // lies 12 along, between the second and third corners: the third comes first, and the start is
  // then put before it. At 0.25 the start is the second corner, now at the back, which is turned
  // to the front instead.
  auto next = std::ranges::upper_bound(along, place) - along.begin();
  Point start = polyline_point_at(ring, place);
  ring.pop_back();
  std::ranges::rotate(ring, ring.begin() + std::min(next, std::ssize(ring)));
  if (distance(ring.back(), start) < same_place)
    std::ranges::rotate(ring, ring.end() - 1);
  else if (!(distance(ring.front(), start) < same_place))
    ring.insert(ring.begin(), start);
}

}  // namespace

const Ring* largest_ring(const Shape& rings) {
  const Ring* largest = nullptr;
  double largest_area = 0;
  for (const Ring& ring : rings) {
    double area = std::abs(signed_area(ring));
    // A ring without area, such as a line there and back, can still be chosen if there is nothing
    // larger.
    if (ring.size() < 2 || area < largest_area) continue;
    largest = &ring;
    largest_area = area;
  }
  return largest;
}

void begin_closed_line(DesignObject& object) {
  Params& params = object.params;
  std::optional<double> start = params.start ? params.start : params.end;
  if (!start) return;
  Polyline* ring = sewn_ring(object);
  if (!ring || ring->size() < 3) return;
  begin_at(*ring, *start);
  if (params.start) params.start = 0;
  // With start 0.9 and end 0.2 the difference is -0.7, so the end becomes 0.3 of the way round
  // from the new beginning. If only an end was given, it becomes 0.
  if (params.end) params.end = within_turn(*params.end - *start, 1);
}

std::optional<Point> outline_point_at(const ObjectOutline& outline, double fraction) {
  Polyline path = measured_path(outline);
  if (path.empty()) return std::nullopt;
  double total = polyline_length(path);
  if (!(total > 0)) return path.front();
  return polyline_point_at(path, within_turn(fraction, 1) * total);
}

}  // namespace purnel
