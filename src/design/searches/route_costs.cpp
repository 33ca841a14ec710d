#include "design/searches/route_costs.h"

#include <algorithm>
#include <numeric>

#include "design/travel/segments.h"
#include "geom/box.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

Polyline beginning_at(Point from, Polyline way) {
  way.insert(way.begin(), from);
  return way;
}

std::size_t crossings_that_show(std::span<const std::size_t> crossings, PieceSet sewn) {
  std::size_t sum = 0;
  for (std::size_t piece = 0; piece < crossings.size(); ++piece)
    if (has_piece(sewn, piece)) sum += crossings[piece];
  return sum < visible_crossings ? 0 : sum;
}

}  // namespace

RouteCosts::RouteCosts(std::span<const StitchPiece> pieces, const TravelContext& context,
                       std::optional<Point> entry)
    : pieces_(pieces), context_(context), entry_(entry), pairs_(4 * pieces.size() * pieces.size()) {
  for (const StitchPiece& piece : pieces)
    segments_.emplace_back(box_around(piece.points)).add(straight_segments(piece.points));
}

const Polyline* RouteCosts::points_of(EndCode end) const {
  const StitchPiece& piece = pieces_[end / 2];
  if (end % 2 == 0) return &piece.points;
  return piece.reversed ? &*piece.reversed : nullptr;
}

RouteCost RouteCosts::cached_route(PieceSet sewn, EndCode from, EndCode to) {
  RouteCost best{.trims = 1};
  for (const RouteCandidate& candidate : once_cached_route(from, to)) {
    std::size_t crossings = crossings_that_show(candidate.crossings, sewn);
    if (crossings == 0 || (candidate.outline && context_.settings().over_sewn))
      best = std::min(best, {0, crossings, candidate.length});
  }
  return best;
}

RouteCost RouteCosts::route_length_between(EndCode to, bool check_straight) {
  if (!entry_) return {};
  Point first = points_of(to)->front();
  double gap = distance(*entry_, first);
  if (!check_straight || !(gap > context_.settings().min_stitch) ||
      context_.is_within_own_area(*entry_, first))
    return {.length = gap};
  Candidates candidates = route_between(*entry_, first);
  if (candidates.empty()) return {.trims = 1, .length = gap};
  return {.length = std::ranges::min(candidates, {}, &RouteCandidate::length).length};
}

const RouteCosts::Candidates& RouteCosts::once_cached_route(EndCode from, EndCode to) {
  std::optional<Candidates>& known = pairs_.at(to + from * 2 * pieces_.size());
  if (!known) {
    const Polyline *left = points_of(from), *entered = points_of(to);
    bool is_possible = from / 2 != to / 2 && left && entered;
    known = is_possible ? route_between(left->back(), entered->front()) : Candidates{};
  }
  return *known;
}

RouteCosts::Candidates RouteCosts::route_between(Point from, Point to) const {
  const PlanSettings& settings = context_.settings();
  double gap = distance(from, to);
  if (gap <= settings.hop) return {{.crossings = {}, .length = gap}};

  Candidates candidates;
  bool is_straight_good = false;
  if (gap <= settings.direct_travel && context_.is_within_own_area(from, to)) {
    add_route_candidate(candidates, Polyline{from, to}, false);
    is_straight_good = crossings_that_show(candidates.front().crossings, ~PieceSet{0}) == 0;
  }
  if (std::optional<Polyline> walk = context_.along_outline(from, to))
    add_route_candidate(candidates, beginning_at(from, std::move(*walk)), true);
  if (is_straight_good) return candidates;

  Point anchor = entry_.value_or(pieces_.front().points.front());
  if (std::optional<Polyline> route = context_.route_in(context_.object_travel_grid(anchor), from, to))
    candidates.push_back({.crossings = {}, .length = polyline_length(beginning_at(from, std::move(*route)))});
  return candidates;
}

void RouteCosts::add_route_candidate(Candidates& candidates, std::span<const Point> way, bool outline) const {
  RouteCandidate candidate{.crossings = {}, .length = polyline_length(way), .outline = outline};
  for (const SewnSegments& piece : segments_) candidate.crossings.push_back(piece.count_crossings(way));
  candidates.push_back(std::move(candidate));
}

}  // namespace purnel
