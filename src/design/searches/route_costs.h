#pragma once

#include <compare>
#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/planner/bit_rows.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// What getting from one piece to another costs. Fewer trims beat fewer crossings, and those a shorter way.
struct RouteCost {
  std::size_t trims = 0;
  std::size_t crossings = 0;
  double length = 0;

  friend auto operator<=>(const RouteCost&, const RouteCost&) = default;
  friend RouteCost operator+(const RouteCost& a, const RouteCost& b) {
    return {a.trims + b.trims, a.crossings + b.crossings, a.length + b.length};
  }
};

/// A piece in one direction: twice its index, and one more for backwards.
using EndCode = std::size_t;

/// The ways between the few pieces of one group, whatever of them is sewn by then. Borrows the pieces.
///
/// Each pair of ends is routed once. A way knows how often it crosses each piece, so the order in which they
/// are sewn only decides which crossings count.
class RouteCosts {
 public:
  /// `entry` is where the thread comes from.
  RouteCosts(std::span<const StitchPiece> pieces, const TravelContext& context, std::optional<Point> entry);

  /// Null for a piece that can't be sewn backwards.
  const Polyline* points_of(EndCode end) const;

  /// From the last point of one piece to the first of another.
  RouteCost cached_route(PieceSet sewn, EndCode from, EndCode to);

  /// From the entry to the first point of a piece. Without `check_straight` only the distance counts.
  RouteCost route_length_between(EndCode to, bool check_straight);

 private:
  struct RouteCandidate {
    std::vector<std::size_t> crossings;  // with each piece; empty for a way that nothing shows of
    double length = 0;
    bool outline = false;
  };
  using Candidates = std::vector<RouteCandidate>;

  const Candidates& once_cached_route(EndCode from, EndCode to);
  Candidates route_between(Point from, Point to) const;
  void add_route_candidate(Candidates& candidates, std::span<const Point> way, bool outline) const;

  std::span<const StitchPiece> pieces_;
  const TravelContext& context_;
  std::optional<Point> entry_;
  std::vector<SewnSegments> segments_;  // of each piece
  std::vector<std::optional<Candidates>> pairs_;
};

}  // namespace purnel
