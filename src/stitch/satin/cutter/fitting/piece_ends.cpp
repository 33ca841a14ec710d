#include "stitch/satin/cutter/fitting/piece_ends.h"

#include <cmath>

#include "geom/angles.h"
#include "stitch/satin/rails/single_column.h"

namespace purnel {

namespace {

constexpr double sharp_turn = 0.7;

bool is_sharp_and_convex(Point in, Point out) {
  return cross(in, out) >= 0 && turn_angle(unit(in), unit(out)) > sharp_turn;
}

/// Whether this edge and the next are cuts that go on in one line.
bool straight_cut_join(const PieceRing& ring, std::size_t edge) {
  std::size_t next = ring.next(edge);
  return ring.is_cut(edge) && ring.is_cut(next) &&
         std::abs(turn_angle(unit(ring.edge(edge)), unit(ring.edge(next)))) < sharp_turn;
}

/// Towards the first of a rail's points that is `reach` from its start; (0, 0) when none is.
Point rail_direction(const PieceRing& ring, std::size_t start, bool forward, std::size_t points,
                     double reach) {
  for (std::size_t i = start; points > 0; i = ring.step(i, forward), --points) {
    Point way = ring.points[i] - ring.points[start];
    if (length(way) >= reach) return unit(way);
  }
  return {};
}

}  // namespace

std::vector<CutRun> cut_ends(const PieceRing& ring) {
  std::vector<CutRun> ends;
  for (std::size_t start = 0; start < ring.size(); ++start) {
    if (!ring.is_cut(start) || straight_cut_join(ring, ring.previous(start))) continue;
    std::size_t last = start;
    while (straight_cut_join(ring, last)) last = ring.next(last);  // stops before `start` at the latest
    std::size_t end = ring.next(last);
    Point chord = ring.points[end] - ring.points[start];
    if (is_sharp_and_convex(ring.edge(ring.previous(start)), chord) &&
        is_sharp_and_convex(chord, ring.edge(end)))
      ends.push_back({start, end});
  }
  return ends;
}

std::size_t count_cut_stretches(const PieceRing& ring) {
  std::size_t count = 0;
  for (std::size_t i = 0; i < ring.size(); ++i) count += ring.is_cut(i) && !ring.is_cut(ring.previous(i));
  return count;
}

bool is_end_cap(const PieceRing& ring, std::size_t edge) {
  Point cap = ring.edge(edge);
  return length(cap) <= widest_column && is_sharp_and_convex(ring.edge(ring.previous(edge)), cap) &&
         is_sharp_and_convex(cap, ring.edge(ring.next(edge)));
}

std::vector<std::size_t> end_cap_edges(const PieceRing& ring) {
  std::vector<std::size_t> caps;
  for (std::size_t edge = 0; edge < ring.size(); ++edge)
    if (is_end_cap(ring, edge)) caps.push_back(edge);
  return caps;
}

bool is_square_end(const PieceRing& ring, std::size_t edge, std::size_t points_ahead,
                   std::size_t points_back) {
  constexpr double most_lean = 0.15;  // a sine: 9°
  Point cap = ring.edge(edge);
  double reach = length(cap) / 2;
  Point along = rail_direction(ring, ring.next(edge), true, points_ahead, reach) +
                rail_direction(ring, edge, false, points_back, reach);
  return length(along) > 1e-6 && std::abs(dot(unit(cap), unit(along))) <= most_lean;
}

}  // namespace purnel
