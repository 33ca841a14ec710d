#include "stitch/satin/cutter/pieces/concave_corners.h"

#include "geom/angles.h"

namespace purnel {

namespace {

/// A turn is measured over this much of the outline on each side, so that a slightly rounded corner is one.
constexpr double reach = 2.5;
constexpr double least_turn = 0.6;

class RingTurns {
 public:
  explicit RingTurns(const PieceRing& ring) : ring_(ring) {
    for (std::size_t i = 0; i < ring.size(); ++i) edge_lengths_.push_back(length(ring.edge(i)));
    for (std::size_t i = 0; i < ring.size(); ++i) turns_.push_back(turn_angle(way_in(i), way_out(i)));
  }

  Point way_in(std::size_t vertex) const { return ring_.points[vertex] - point_along_ring(vertex, false); }
  Point way_out(std::size_t vertex) const { return point_along_ring(vertex, true) - ring_.points[vertex]; }

  bool is_corner(std::size_t vertex) const {
    return turns_[vertex] <= -least_turn && is_sharpest(vertex, true) && is_sharpest(vertex, false);
  }

 private:
  Point point_along_ring(std::size_t vertex, bool forward) const {
    double left = reach;
    std::size_t from = vertex;
    do {
      std::size_t to = ring_.step(from, forward);
      double size = edge_lengths_[forward ? from : to];
      if (left <= size && size > 0)
        return ring_.points[from] + left / size * (ring_.points[to] - ring_.points[from]);
      left -= size;
      from = to;
    } while (from != vertex);
    return ring_.points[vertex];
  }

  /// Of equal neighbours the first one is.
  bool is_sharpest(std::size_t vertex, bool forward) const {
    double walked = 0;
    for (std::size_t from = vertex, to = ring_.step(from, forward); to != vertex;
         from = to, to = ring_.step(to, forward)) {
      walked += edge_lengths_[forward ? from : to];
      if (!(walked < reach)) break;
      if (forward ? turns_[to] < turns_[vertex] : turns_[to] <= turns_[vertex]) return false;
    }
    return true;
  }

  const PieceRing& ring_;
  std::vector<double> edge_lengths_;
  std::vector<double> turns_;
};

}  // namespace

std::vector<ConcaveCorner> concave_corners(const ShapePiece& piece) {
  std::vector<ConcaveCorner> corners;
  for (std::size_t ring = 0; ring < piece.rings.size(); ++ring) {
    const Ring& points = piece.rings[ring].points;
    RingTurns turns(piece.rings[ring]);
    for (std::size_t i = 0; i < points.size(); ++i) {
      if (turns.is_corner(i))
        corners.push_back({{points[i], ring, i}, unit(turns.way_in(i)), unit(turns.way_out(i))});
    }
  }
  return corners;
}

}  // namespace purnel
