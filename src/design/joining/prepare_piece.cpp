#include "design/joining/prepare_piece.h"

#include <algorithm>
#include <limits>

#include "design/travel/segments.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

constexpr double farthest_off_line = 15;
constexpr std::size_t all_of_it = std::numeric_limits<std::size_t>::max();

void enter_loop_at(Polyline& loop, std::size_t vertex) {
  if (vertex == 0) return;
  loop.pop_back();
  std::rotate(loop.begin(), loop.begin() + static_cast<std::ptrdiff_t>(vertex), loop.end());
  loop.push_back(loop.front());
}

/// Where the underlay of a piece ends after its points were thinned: `mark` was the first point after it.
std::size_t covered_head(const Polyline& points, std::size_t before, Point mark) {
  for (std::size_t i = std::min(before + 1, points.size()); i-- > 0;) {
    if (points[i] == mark) return i;
  }
  return std::min(before, points.size());
}

/// With both ends.
std::optional<Polyline> way_along_outline(Point from, Point to, const TravelContext& context) {
  std::optional<Polyline> way = context.along_outline(from, to);
  if (!way) return std::nullopt;
  way->insert(way->begin(), from);
  drop_close_points(*way, context.settings().min_stitch);
  return way;
}

/// From the object's start position to its first stitch, without that one.
Polyline lead_in(Point start, Point first, TravelContext& context) {
  if (context.is_within_own_area(start, first)) {
    Polyline points = straight_split(start, first);
    points.insert(points.begin(), start);
    return points;
  }
  std::optional<Polyline> way = way_along_outline(start, first, context);
  if (!way) return {};
  way->pop_back();
  return std::move(*way);
}

/// From the last stitch to the object's end position. Empty when the thread would lie beside the object.
Polyline lead_out(Point last, Point end, const PiecePrep& travel, TravelContext& context) {
  bool is_inside = context.is_within_own_area(last, end);
  auto crosses_too_much = [&] {
    return context.checks_crossings() &&
           context.sewn().count_crossings(last, end) + count_crossings(last, end, travel.segments) >=
               visible_crossings;
  };
  if (!is_inside || crosses_too_much()) {
    if (std::optional<Polyline> way = way_along_outline(last, end, context))
      return {way->begin() + 1, way->end()};
  }
  if (!is_inside) return {};
  Polyline points = straight_split(last, end);
  points.push_back(end);
  return points;
}

/// Back over a line to its needle point nearest to the object's end position. A closed one may go on round
/// instead. Empty when the position lies on another line.
Polyline back_along(const Polyline& line, Point end) {
  if (nearest_place(line, end).distance > farthest_off_line) return {};
  auto away = [end](Point point) { return distance(point, end); };
  auto behind = std::ranges::min_element(line.rbegin(), line.rend(), {}, away);
  auto ahead = std::ranges::min_element(line, {}, away);
  if (line.front() == line.back() && ahead - line.begin() < behind - line.rbegin())
    return {line.begin() + 1, ahead + 1};
  return {line.rbegin() + 1, behind + 1};
}

}  // namespace

std::optional<PreparedPiece> prepare_piece(StitchPiece piece, const PieceRole& role, TravelContext& context) {
  double min_stitch = context.settings().min_stitch;
  std::size_t underlay = piece.covered_head;
  bool has_underlay = underlay > 0 && underlay < piece.points.size();
  Point after_underlay = has_underlay ? piece.points[underlay] : Point{};

  if (piece.closed_loop) enter_loop_at(piece.points, role.entry_vertex);
  PreparedPiece prepared;
  prepared.travel = simplify_travel(context, piece.points, piece, role.is_last_group, role.is_section_end);
  context.set_strict_crossings(prepared.travel.strict);
  prepared.points = piece.replacement ? std::move(*piece.replacement) : std::move(piece.points);
  if (!thin_to_min_stitch(prepared.points, min_stitch)) return std::nullopt;

  if (!role.by_hand && !role.is_last_group && !role.is_section_end) {
    prepared.lead_in = all_of_it;
  } else if (!role.by_hand && has_underlay) {
    prepared.lead_in = covered_head(prepared.points, underlay, after_underlay);
  }

  if (role.start && context.has_area() && distance(*role.start, prepared.points.front()) > min_stitch) {
    Polyline lead = lead_in(*role.start, prepared.points.front(), context);
    if (prepared.lead_in != 0 && prepared.lead_in != all_of_it) prepared.lead_in += lead.size();
    prepared.points.insert(prepared.points.begin(), lead.begin(), lead.end());
  }
  if (role.end && distance(*role.end, prepared.points.back()) > min_stitch) {
    Polyline lead = role.is_run ? back_along(prepared.points, *role.end)
                                : lead_out(prepared.points.back(), *role.end, prepared.travel, context);
    prepared.points.insert(prepared.points.end(), lead.begin(), lead.end());
  }
  return prepared;
}

}  // namespace purnel
