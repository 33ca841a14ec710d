#include "design/searches/route_costs.h"

#include <algorithm>
#include <numeric>

#include "base/parallel.h"
#include "design/travel/segments.h"
#include "geom/box.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

/// Fewer crossings than this nobody sees.
constexpr std::size_t visible_crossings = 5;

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
  Candidates candidates = route_between({*entry_, first});
  if (candidates.empty()) return {.trims = 1, .length = gap};
  return {.length = std::ranges::min(candidates, {}, &RouteCandidate::length).length};
}

void RouteCosts::route_all_pairs() {
  std::vector<std::pair<Segment, Candidates*>> for_grid;
  for (EndCode from = 0; from < 2 * pieces_.size(); ++from) {
    for (EndCode to = 0; to < 2 * pieces_.size(); ++to) {
      std::optional<Candidates>& known = pair(from, to);
      std::optional<Segment> gap = gap_between(from, to);
      if (gap && !known && !add_plain_routes(known.emplace(), *gap)) for_grid.emplace_back(*gap, &*known);
    }
  }
  parallel_for(for_grid.size(),
               [&](std::size_t i) { add_grid_route(*for_grid[i].second, for_grid[i].first); });
}

std::optional<Segment> RouteCosts::gap_between(EndCode from, EndCode to) const {
  const Polyline *left = points_of(from), *entered = points_of(to);
  if (from / 2 == to / 2 || !left || !entered) return std::nullopt;
  return Segment{left->back(), entered->front()};
}

const RouteCosts::Candidates& RouteCosts::once_cached_route(EndCode from, EndCode to) {
  std::optional<Candidates>& known = pair(from, to);
  if (!known) {
    std::optional<Segment> gap = gap_between(from, to);
    known = gap ? route_between(*gap) : Candidates{};
  }
  return *known;
}

RouteCosts::Candidates RouteCosts::route_between(Segment gap) const {
  Candidates candidates;
  if (!add_plain_routes(candidates, gap)) add_grid_route(candidates, gap);
  return candidates;
}

/// A hop, the straight line, the walk along the outline. Tells whether no other way can be better.
bool RouteCosts::add_plain_routes(Candidates& candidates, Segment gap) const {
  const PlanSettings& settings = context_.settings();
  double width = distance(gap.from, gap.to);
  if (width <= settings.hop) {
    candidates.push_back({.crossings = {}, .length = width});
    return true;
  }
  bool is_straight_good = false;
  if (width <= settings.direct_travel && context_.is_within_own_area(gap.from, gap.to)) {
    add_route_candidate(candidates, Polyline{gap.from, gap.to}, false);
    is_straight_good = crossings_that_show(candidates.front().crossings, ~PieceSet{0}) == 0;
  }
  if (std::optional<Polyline> walk = context_.along_outline(gap.from, gap.to))
    add_route_candidate(candidates, beginning_at(gap.from, std::move(*walk)), true);
  return is_straight_good;
}

/// Under what is sewn later. For any number of threads.
void RouteCosts::add_grid_route(Candidates& candidates, Segment gap) const {
  HidingPlace place = context_.object_travel_grid(entry_.value_or(pieces_.front().points.front()));
  if (std::optional<Polyline> route = context_.route_in(place, gap.from, gap.to))
    candidates.push_back(
        {.crossings = {}, .length = polyline_length(beginning_at(gap.from, std::move(*route)))});
}

void RouteCosts::add_route_candidate(Candidates& candidates, std::span<const Point> way, bool outline) const {
  RouteCandidate candidate{.crossings = {}, .length = polyline_length(way), .outline = outline};
  for (const SewnSegments& piece : segments_) candidate.crossings.push_back(piece.count_crossings(way));
  candidates.push_back(std::move(candidate));
}

}  // namespace purnel
