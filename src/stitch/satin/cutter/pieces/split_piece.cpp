/*
 * Cuts a piece by rewiring its rings of points. A cut between two places on the outer ring makes
 * two pieces and shares the holes out between them, while a cut between two rings merges them into
 * one. Either way the cut's ends first become ring points, then stretches of ring are copied and
 * the new edges are flagged as cuts.
 */
#include "stitch/satin/cutter/pieces/split_piece.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "geom/ring.h"
#include "geom/winding.h"

namespace purnel {

namespace {

constexpr double least_area = 40;

/// The index of the ring's point at the end of a cut. When there is none, its edge is split there.
std::size_t insert_cut_point(PieceRing& ring, const CutEnd& end) {
  constexpr double same_place = 1e-6;
  if (end.t < 1e-6 || distance(ring.points[end.edge], end.point) <= same_place) return end.edge;
  std::size_t next = ring.next(end.edge);
  if (end.t > 0.999999 || distance(ring.points[next], end.point) <= same_place) return next;

  auto after = static_cast<std::ptrdiff_t>(end.edge + 1);
  // A flag belongs to the edge from its point to the next, so both parts of a split edge keep the
  // old flag.
  std::uint8_t flag = ring.cut_flags[end.edge];
  ring.points.insert(ring.points.begin() + after, end.point);
  ring.cut_flags.insert(ring.cut_flags.begin() + after, flag);
  return end.edge + 1;
}

/// Appends the way along `ring` from one point to another, a whole turn when they are the same, and then a
/// cut to whatever comes next.
void append_way_and_cut(PieceRing& to, const PieceRing& ring, std::size_t first, std::size_t last) {
  std::size_t i = first;
  do {
    to.points.push_back(ring.points[i]);
    to.cut_flags.push_back(ring.cut_flags[i]);
    i = ring.next(i);
  } while (i != last);
  to.points.push_back(ring.points[last]);
  to.cut_flags.push_back(1);
}

std::vector<ShapePiece> cut_in_two(ShapePiece piece, CutEnd earlier, CutEnd later) {
  // The later end goes in first, so that the earlier end's edge index still holds. With ends on
  // edges 1 and 3, second is 4 and first is 2, and the earlier insertion then moves second to 5.
  if (std::tie(earlier.edge, earlier.t) > std::tie(later.edge, later.t)) std::swap(earlier, later);
  PieceRing& ring = piece.rings.front();
  std::size_t second = insert_cut_point(ring, later);
  std::size_t size = ring.size();
  std::size_t first = insert_cut_point(ring, earlier);
  if (ring.size() > size && second >= first) ++second;
  if (first == second) return {};
  // An end close to the end of the last edge comes back as point 0, in front of the other.
  if (first > second) std::swap(first, second);

  std::vector<ShapePiece> halves(2);
  append_way_and_cut(halves[0].rings.emplace_back(), ring, first, second);
  append_way_and_cut(halves[1].rings.emplace_back(), ring, second, first);
  for (const ShapePiece& half : halves)
    if (half.outer().size() < 3 || !(signed_area(half.outer().points) >= least_area)) return {};

  for (std::size_t i = 1; i < piece.rings.size(); ++i) {
    // One point decides for the whole hole, which relies on the cut crossing no hole.
    int winding = winding_number(halves[0].outer().points, piece.rings[i].points.front());
    halves[is_inside(winding, FillRule::EvenOdd) ? 0 : 1].rings.push_back(std::move(piece.rings[i]));
  }
  return halves;
}

ShapePiece join_rings(ShapePiece piece, CutEnd kept, CutEnd hole) {
  // With the lower index kept, an outer ring stays at the front and the erase below doesn't move
  // the joined ring.
  if (kept.ring > hole.ring) std::swap(kept, hole);
  PieceRing joined;
  for (const CutEnd& end : {kept, hole}) {
    std::size_t start = insert_cut_point(piece.rings[end.ring], end);
    // A whole turn repeats its start, so the cut is walked once each way: rings of 4 and 3 points,
    // both cut mid-edge, give 6 + 5 = 11.
    append_way_and_cut(joined, piece.rings[end.ring], start, start);
  }
  piece.rings[kept.ring] = std::move(joined);
  piece.rings.erase(piece.rings.begin() + static_cast<std::ptrdiff_t>(hole.ring));
  return piece;
}

}  // namespace

std::vector<ShapePiece> split_piece(ShapePiece piece, const CutCandidate& cut) {
  if (cut.a.ring != cut.b.ring) return {join_rings(std::move(piece), cut.a, cut.b)};
  if (cut.a.ring != 0) return {};
  return cut_in_two(std::move(piece), cut.a, cut.b);
}

}  // namespace purnel
