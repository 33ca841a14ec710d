#include "design/travel/reach.h"

#include <algorithm>

#include "base/budget.h"
#include "design/objects/object_bounds.h"
#include "design/travel/nearby/nearest_few.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

constexpr std::size_t most_candidates = 6;

}  // namespace

ReachContext::ReachContext(const TravelPlan& plan, std::size_t position)
    : plan_(plan), position_(position), object_(plan.outlines.objects()[plan.order[position]]) {
  const ObjectOutline& outline = object_.outline;
  if (outline.is_area()) {
    for (const Ring& ring : outline.rings) {
      if (!ring.empty()) starts_.push_back({ring.front()});
    }
    const KeyedShape* covered = plan.outlines.outline(plan.order[position]);
    bool is_own = covered && covered->shape.rings.data() == outline.rings.data();
    area_ = is_own ? *covered : KeyedShape(outline.rings, outline.fill_rule);
  } else {
    for (const LinePath& line : outline.lines) {
      const Polyline& points = line.points;
      if (points.empty()) continue;
      const std::size_t second = std::min<std::size_t>(1, points.size() - 1);
      const double length = polyline_length(points);
      starts_.push_back({points.front(), unit(points[second] - points.front()), length});
      starts_.push_back({points.back(), unit(points.end()[-1 - second] - points.back()), length});
    }
  }
}

bool ReachContext::touches(Point point) const {
  const double hop = plan_.settings.hop;
  if (area_) return area_->is_near(point, hop);
  // Satin is begun at its edge. What lies behind a short line, or beyond its other end, is the wrong end of
  // one that leads there.
  const bool is_satin = object_.params.kind == StitchKind::Satin;
  const double reach = is_satin ? hop + object_reach(object_) : hop;
  return std::ranges::any_of(starts_, [&](const Start& start) {
    const Point way = point - start.place;
    const double along = dot(way, start.inwards);
    return length(way) <= reach && along >= -hop && along <= start.length + hop;
  });
}

bool ReachContext::route_cell_for(Point point) const {
  if (touches(point)) return true;
  if (!(plan_.settings.travel_limit > 0)) return false;
  HidingPlace place{.position = position_, .area = {}, .extra = {}, .point = point};
  // Other kinds let no thread travel under themselves.
  StitchKind kind = kind_of(object_.params);
  if ((kind == StitchKind::Fill || kind == StitchKind::Satin) &&
      plan_.outlines.outline(plan_.order[position_]))
    place.area = area_;
  if (!plan_.grids.is_near(place, point, plan_.settings.hop)) return false;
  std::shared_ptr<RouteGrid> grid = plan_.grids.build_travel_grid(place);
  if (!grid) return false;
  return std::ranges::any_of(starts_, [&](const Start& start) {
    std::optional<RouteGrid::Cell> cell = grid->free_cell(start.place, 0);
    return cell && grid->free_cell(point, plan_.settings.hop, grid->component(*cell));
  });
}

EntryVertex nearest_vertex(const StitchPiece& piece, Point point) {
  EntryVertex best{0, distance(point, piece.points.front())};
  if (!piece.closed_loop) return best;
  spend(static_cast<double>(piece.points.size()) / 4);
  for (std::size_t i = 1; i + 1 < piece.points.size(); ++i) {
    double away = distance(point, piece.points[i]);
    if (away < best.distance) best = {i, away};
  }
  return best;
}

int travel_exists_from(TravelContext& context, std::optional<Point> needle, bool trim_wanted, bool allow_own,
                       Point entry, Point exit, const WhatFollows& next) {
  int cuts = 0;
  if (needle && !context.find_travel(*needle, entry, trim_wanted, allow_own).points) ++cuts;
  if (next.groups.empty()) return next.object && next.object->route_cell_for(exit) ? cuts : cuts + 1;

  NearestFew<Point> nearest(most_candidates);
  for (const PieceGroup* group : next.groups) {
    nearest_vertices(*group, exit,
                     [&](const PieceCandidate& way) { nearest.add(way.vertex.distance, way.entry); });
  }
  const std::vector<Point>& entries = nearest.candidates();
  bool reached = std::any_of(entries.begin(), entries.end(), [&](Point next_entry) {
    TravelResult travel = context.find_travel(exit, next_entry, false, true);
    return travel.points && !travel.shown;
  });
  return reached ? cuts : cuts + 1;
}

}  // namespace purnel
