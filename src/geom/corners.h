#pragma once

#include <cstdint>
#include <polyclipping/clipper.hpp>
#include <vector>

namespace purnel {

/// The corners of the polygon library's rings in one list, linked to their neighbours. An edge goes by the
/// index of the corner where it ends. The covered area lies to the left of every edge.
struct Corners {
  using Index = std::uint32_t;
  static constexpr Index none = 0xffffffff;

  std::vector<ClipperLib::IntPoint> points;
  std::vector<Index> previous;
  std::vector<Index> next;
  std::vector<Index> place;  // the first corner on the same point

  std::size_t size() const { return points.size(); }
  ClipperLib::IntPoint step(Index from, Index to) const {
    return {points[to].X - points[from].X, points[to].Y - points[from].Y};
  }
};

Corners link_corners(const ClipperLib::Paths& rings);

/// Puts a corner into every edge on which another corner lies.
///
/// Where edges of the input ran along each other, the library now and then leaves two parts of one area side
/// by side, or a slit in one. With the same corners on both sides, such seams are pairs of opposite edges.
void split_touched_edges(Corners& corners);

}  // namespace purnel
