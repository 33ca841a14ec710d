#include "design/order/covering/layer_shape.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "base/budget.h"
#include "design/objects/object_bounds.h"
#include "design/order/together/rail_satins.h"
#include "document/attributes/edited_path.h"

namespace purnel {

namespace {

Box box_of(const Segment& segment) {
  return {{std::min(segment.from.x, segment.to.x), std::min(segment.from.y, segment.to.y)},
          {std::max(segment.from.x, segment.to.x), std::max(segment.from.y, segment.to.y)}};
}

void push_polyline_segments(RailColumnRecord& record, const Polyline& path, bool closed) {
  if (path.empty()) return;
  record.path_starts.push_back(path.front());
  if (closed || path.size() == 1) {
    record.segments.add_ring(path);
  } else {
    record.segments.add_line(path);
  }
}

void add_area(RailColumnRecord& record, const Shape& rings, FillRule rule) {
  for (const Ring& ring : rings) push_polyline_segments(record, ring, true);
  record.region.emplace(rings, rule);
}

bool reaches_into(const RailColumnRecord& object, const RailColumnRecord& other) {
  return other.region && std::ranges::any_of(object.path_starts, [&](Point start) {
           spend(static_cast<double>(other.region->edges_near(start)) / 8);
           return other.region->contains(start);
         });
}

/// The least distance between two sets of segments, when that is at most `limit`. The search ends at the
/// first distance that is at most `enough`.
std::optional<double> nearest_approach(const SegmentIndex& a, const SegmentIndex& b, double limit,
                                       double enough) {
  auto size_a = static_cast<double>(a.size()), size_b = static_cast<double>(b.size());
  // The index passes over most pairs of segments, but of lines that lie along each other it leaves all.
  double unpaid = (size_a + size_b) / 8 + size_a * size_b / 1000;
  auto pay = [&unpaid] { spend(std::exchange(unpaid, 0)); };
  std::optional<double> nearest;
  a.near_segments(b, limit, [&](std::size_t i, std::size_t j) {
    if ((unpaid += 0.5) > 1000) pay();
    if (!overlap(grown(box_of(a[i]), limit), box_of(b[j]))) return true;
    unpaid += 2;
    double apart = segment_distance(a[i], b[j]);
    if (apart <= limit) nearest = limit = apart;
    return !(apart <= enough);
  });
  pay();
  return nearest;
}

}  // namespace

RailColumnRecord area_record(const Shape& rings, FillRule rule) {
  RailColumnRecord record;
  add_area(record, rings, rule);
  return record;
}

RailColumnRecord object_rail_column(const DesignObject& object) {
  RailColumnRecord record;
  if (object.edited) {
    for (const Polyline& line : edited_rings_shifted(*object.edited, object.origin))
      push_polyline_segments(record, line, false);
    return record;
  }
  if (std::optional<Column> column = column_between_rails(object)) {
    add_area(record, column_outline(*column), FillRule::EvenOdd);
    return record;
  }
  const ObjectOutline& outline = object.outline;
  if (!outline.clipped.empty()) return area_record(outline.clipped, FillRule::NonZero);
  record.reach = object_reach(object);
  if (outline.is_area()) add_area(record, outline.rings, outline.fill_rule);
  for (const LinePath& line : outline.lines) push_polyline_segments(record, line.points, line.closed);
  return record;
}

bool comes_within(double reach, const SegmentIndex& segments, Point place, std::size_t& looked_at) {
  looked_at += segments.size() / 100;
  bool is_near = false;
  segments.near_point(place, reach, [&](std::size_t i) {
    ++looked_at;
    is_near = is_near || distance_to_segment(place, segments[i].from, segments[i].to) <= reach;
  });
  return is_near;
}

bool objects_touch(const RailColumnRecord& a, const RailColumnRecord& b, double gap) {
  if (reaches_into(a, b) || reaches_into(b, a)) return true;
  double limit = a.reach + gap + b.reach;
  return nearest_approach(a.segments, b.segments, limit, limit).has_value();
}

double object_distance(const RailColumnRecord& a, const RailColumnRecord& b) {
  if (reaches_into(a, b) || reaches_into(b, a)) return 0;
  if (a.path_starts.empty()) return std::numeric_limits<double>::infinity();
  double at_most = b.segments.distance_to(a.path_starts.front());
  double apart = nearest_approach(a.segments, b.segments, at_most, a.reach + b.reach).value_or(at_most);
  return std::fmax(0, apart - a.reach - b.reach);
}

}  // namespace purnel
