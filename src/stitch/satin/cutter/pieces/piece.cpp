#include "stitch/satin/cutter/pieces/piece.h"

#include <algorithm>

#include "base/hash.h"
#include "geom/repeats.h"
#include "geom/ring.h"

namespace purnel {

std::size_t ShapePiece::point_count() const {
  std::size_t count = 0;
  for (const PieceRing& ring : rings) count += ring.size();
  return count;
}

std::optional<PieceRing> piece_ring(const Ring& points, bool is_outer) {
  constexpr double same_place = 1e-6;
  Ring kept = ring_without_repeats(points, same_place);
  if (kept.size() < 3) return std::nullopt;

  if ((signed_area(kept) > 0) != is_outer) std::ranges::reverse(kept);
  std::vector<std::uint8_t> uncut(kept.size());
  return PieceRing{std::move(kept), std::move(uncut)};
}

std::optional<ShapePiece> whole_piece(const Shape& rings) {
  ShapePiece piece;
  for (const Ring& points : rings) {
    std::optional<PieceRing> ring = piece_ring(points, piece.rings.empty());
    if (ring) piece.rings.push_back(*std::move(ring));
    if (piece.rings.empty()) break;
  }
  if (piece.rings.empty()) return std::nullopt;
  return piece;
}

Shape piece_rings(const ShapePiece& piece) {
  Shape rings;
  for (const PieceRing& ring : piece.rings) rings.push_back(ring.points);
  return rings;
}

PieceKey piece_key(const ShapePiece& piece) {
  Fingerprint key;
  key.write_u64(piece.hole_count());
  for (const PieceRing& ring : piece.rings) {
    key.write_u64(ring.size());
    for (Point point : ring.points) {
      key.write_f64(point.x);
      key.write_f64(point.y);
    }
    key.write_u64(ring.cut_flags.size());
    for (std::uint8_t flag : ring.cut_flags) key.write_u8(flag);
  }
  return key.finish();
}

Polyline ring_span(const PieceRing& ring, std::size_t first, std::size_t last) {
  Polyline span;
  span.reserve((last + ring.size() - first) % ring.size() + 1);
  for (std::size_t i = first; i != last; i = ring.next(i)) span.push_back(ring.points[i]);
  span.push_back(ring.points[last]);
  return span;
}

}  // namespace purnel
