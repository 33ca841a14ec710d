#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// A ring whose edges remember whether a cut made them. Edge i leaves point i; indices go round.
struct PieceRing {
  Ring points;
  std::vector<std::uint8_t> cut_flags;

  std::size_t size() const { return points.size(); }
  std::size_t next(std::size_t i) const { return i + 1 == size() ? 0 : i + 1; }
  std::size_t previous(std::size_t i) const { return (i == 0 ? size() : i) - 1; }
  std::size_t step(std::size_t i, bool forward) const { return forward ? next(i) : previous(i); }
  Point edge(std::size_t i) const { return points[next(i)] - points[i]; }
  bool is_cut(std::size_t i) const { return cut_flags[i] != 0; }
};

/// A part of a shape that is still to be covered by columns. Its inside is on the left of every edge, so a
/// left turn is a convex corner. It goes by `ShapePiece` because a piece elsewhere is a run of needle points.
struct ShapePiece {
  std::vector<PieceRing> rings;  // the outer one first; each has 3 points or more

  const PieceRing& outer() const { return rings.front(); }
  std::size_t hole_count() const { return rings.size() - 1; }
  std::size_t point_count() const;
};

/// A ring of a shape without its repeated points, turned the right way round. None under 3 points.
std::optional<PieceRing> piece_ring(const Ring& points, bool is_outer);

/// The uncut shape. Holes that make no ring are left out.
std::optional<ShapePiece> whole_piece(const Shape& rings);

Shape piece_rings(const ShapePiece& piece);

/// Equal for equal pieces, and trusted to differ for others.
using PieceKey = std::uint64_t;
PieceKey piece_key(const ShapePiece& piece);

/// The points from `first` forward to `last`, both included.
Polyline ring_span(const PieceRing& ring, std::size_t first, std::size_t last);

}  // namespace purnel
