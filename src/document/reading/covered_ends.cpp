#include "document/reading/covered_ends.h"

#include <algorithm>
#include <cstddef>
#include <optional>
#include <span>

#include "base/budget.h"
#include "document/reading/inheritance.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/segment_index.h"
#include "geom/winding.h"

namespace purnel {

namespace {

/// Of the run's budget. Where that isn't enough, all ends are sewn.
constexpr double part_of_budget = 0.05;

/// An area that is covered with thread, or one line of satin.
struct Sewn {
  const DesignObject* object = nullptr;
  LinePath* line = nullptr;
  Polyline way = {};  // along the whole line

  double width() const { return object->outline.width; }

  Box box() const {
    return line ? grown(box_around(line->points), width() / 2) : box_around(object->outline.rings);
  }
};

struct LineEnd {
  std::size_t line = 0;  // in the list of all that is sewn
  bool is_start = false;
  Point place;
  Point ahead;  // where the line would go on
  bool is_covered = false;
};

std::vector<Sewn> all_sewn(std::vector<DesignObject>& objects) {
  std::vector<Sewn> sewn;
  for (DesignObject& object : objects) {
    const std::optional<StitchKind> kind = object.params.kind;
    if (object.edited || is_switched_off(object.params)) continue;
    if (object.outline.is_area()) {
      if (kind == StitchKind::Fill || kind == StitchKind::Contour ||
          (kind == StitchKind::Satin && object.params.border != true))
        sewn.push_back({&object});
    } else if (kind == StitchKind::Satin) {
      for (LinePath& line : object.outline.lines) {
        sewn.push_back({&object, &line, line.points});
        if (line.closed && !line.points.empty()) sewn.back().way.push_back(line.points.front());
      }
    }
  }
  return sewn;
}

/// By how far right they lie.
std::vector<LineEnd> sorted_ends(std::span<const Sewn> sewn) {
  std::vector<LineEnd> ends;
  for (std::size_t i = 0; i < sewn.size(); ++i) {
    const LinePath* line = sewn[i].line;
    if (!line || line->closed || line->dot || line->points.size() < 2) continue;
    const Polyline& points = line->points;
    if (line->marks.start != LineCap::Butt)
      ends.push_back({i, true, points.front(), unit(points[0] - points[1])});
    if (line->marks.end != LineCap::Butt)
      ends.push_back({i, false, points.back(), unit(points.back() - points.end()[-2])});
  }
  std::ranges::stable_sort(ends, {}, [](const LineEnd& end) { return end.place.x; });
  return ends;
}

/// A line without the stretch of this length at one of its ends, to which it leads: it may come by there
/// again.
Polyline without_end(std::span<const Point> line, bool at_start, double stretch) {
  Polyline rest(line.begin(), line.end());
  if (at_start) std::ranges::reverse(rest);
  while (rest.size() > 1 && stretch > 0) {
    stretch -= distance(rest.back(), rest.end()[-2]);
    rest.pop_back();
  }
  return rest;
}

class Area {
 public:
  explicit Area(const ObjectOutline& outline) : inside_(outline.rings, outline.fill_rule) {
    for (const Ring& ring : outline.rings) edges_.add_ring(ring);
  }

  bool holds(Point place) const {
    spend(static_cast<double>(inside_.edges_near(place)) / 4);
    return inside_.contains(place);
  }

  double distance_to_edge(Point place) const {
    spend(static_cast<double>(edges_.size()) / 32);
    return edges_.distance_to(place);
  }

 private:
  WindingIndex inside_;
  SegmentIndex edges_;
};

/// Finds out which ends lie on thread of their colour that nothing else covers.
class EndFinder {
 public:
  explicit EndFinder(std::span<const Sewn> sewn) : sewn_(sewn), ends_(sorted_ends(sewn)) {}

  std::vector<LineEnd> covered() {
    for (std::size_t i = 0; !ends_.empty() && i < sewn_.size(); ++i) lay(i);
    std::erase_if(ends_, [](const LineEnd& end) { return !end.is_covered; });
    return std::move(ends_);
  }

 private:
  /// One after another, as they are sewn.
  void lay(std::size_t i) {
    const Box box = sewn_[i].box();
    std::optional<Area> area;
    auto end = std::ranges::lower_bound(ends_, box.min.x, {}, [](const LineEnd& e) { return e.place.x; });
    for (; end != ends_.end() && end->place.x <= box.max.x; ++end) {
      spend(1);
      if (!holds(box, end->place)) continue;
      const bool is_alike = sewn_[i].object->thread_rgb == sewn_[end->line].object->thread_rgb;
      if (!is_alike && end->line < i) continue;
      if (sewn_[i].line) {
        lay_line(i, is_alike, *end);
        continue;
      }
      if (!area) area.emplace(sewn_[i].object->outline);
      if (!area->holds(end->place)) continue;
      const double half_width = sewn_[end->line].width() / 2;
      end->is_covered =
          is_alike && (end->is_covered || area->distance_to_edge(end->place) >= (1 - nearly) * half_width);
    }
  }

  void lay_line(std::size_t i, bool is_alike, LineEnd& end) const {
    const LinePath& line = *sewn_[i].line;
    const double width = sewn_[end.line].width();
    std::span<const Point> way = sewn_[i].way;
    Polyline elsewhere;
    if (end.line == i) way = elsewhere = without_end(way, end.is_start, width);
    if (way.size() < 2) return;
    spend(static_cast<double>(2 + way.size()));
    const NearestPlace nearest = nearest_place(way, end.place);
    if (!is_alike) {
      if (nearest.distance <= sewn_[i].width() / 2) end.is_covered = false;
      return;
    }
    if (nearest.distance > (sewn_[i].width() - width) / 2 + nearly * width) return;
    const bool is_at_start = nearest.along <= 0;
    const bool is_at_end = i != end.line && nearest.along >= polyline_length(way);
    // Pen strokes are often written as short lines, each from where the last one ended.
    constexpr double straight_on = 0.98;
    const Point onwards = is_at_start ? way[1] - way[0] : way.end()[-2] - way.back();
    if (line.closed || !(is_at_start || is_at_end) || dot(end.ahead, unit(onwards)) > straight_on) {
      end.is_covered = true;
    } else if (i < end.line || (i == end.line && !end.is_start && is_at_start)) {
      const LineCap other = is_at_start ? line.marks.start : line.marks.end;
      end.is_covered = end.is_covered || other != LineCap::Butt;
    }
  }

  static constexpr double nearly = 0.05;  // of a line's width, by which drawings miss their joins

  std::span<const Sewn> sewn_;
  std::vector<LineEnd> ends_;
};

}  // namespace

void take_covered_ends_off(std::vector<DesignObject>& objects) {
  const std::vector<Sewn> sewn = all_sewn(objects);
  std::vector<LineEnd> covered;
  try {
    Budget effort = Budget::trial(part_of_budget);
    covered = EndFinder(sewn).covered();
  } catch (const OverBudget&) {
    return;
  }
  for (const LineEnd& end : covered) {
    PenMarks& marks = sewn[end.line].line->marks;
    (end.is_start ? marks.start : marks.end) = LineCap::Butt;
  }
}

}  // namespace purnel
