#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/objects/object_stitches.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// What is sewn next, as a place that the thread should be able to get to without a cut.
class ReachContext {
 public:
  /// `position` is the target's place in the sewing order.
  ReachContext(const TravelPlan& plan, std::size_t position);

  /// Whether a point touches the target or lies in the same hidden area as one of its starts.
  bool route_cell_for(Point point) const;

 private:
  struct Start {
    Point place;
    Point inwards = {};  // along a line
    double length = 0;
  };

  bool touches(Point point) const;

  TravelPlan plan_;
  std::size_t position_;
  const DesignObject& object_;
  std::vector<Start> starts_;       // of an area its rings' first points, of lines both ends of each
  std::optional<KeyedShape> area_;  // none for lines
};

/// The vertex at which a closed loop is best entered from a point, and how far it is; for an open piece
/// its first point.
struct EntryVertex {
  std::size_t index = 0;
  double distance = 0;
};
EntryVertex nearest_vertex(const StitchPiece& piece, Point point);

/// One way into one of several pieces.
struct PieceCandidate {
  std::size_t piece = 0;
  bool backwards = false;
  EntryVertex vertex;
  Point entry;
};

/// Calls `visit(candidate)` piece by piece: for its nearest vertex, then for its other end if it can be sewn
/// from there.
template <class Visit>
void nearest_vertices(std::span<const StitchPiece> pieces, Point point, const Visit& visit) {
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    EntryVertex vertex = nearest_vertex(pieces[i], point);
    visit(PieceCandidate{i, false, vertex, pieces[i].points[vertex.index]});
    if (!pieces[i].reversed) continue;
    Point entry = pieces[i].reversed->front();
    visit(PieceCandidate{i, true, {0, distance(point, entry)}, entry});
  }
}

/// What may be sewn after a piece: one of some groups, or the next object.
struct WhatFollows {
  std::span<const PieceGroup* const> groups;
  const ReachContext* object = nullptr;
};

/// How many cuts it costs to come from `needle`, when there is one, to `entry`, and to go on from `exit`:
/// 0, 1 or 2.
int travel_exists_from(TravelContext& context, std::optional<Point> needle, bool trim_wanted, bool allow_own,
                       Point entry, Point exit, const WhatFollows& next);

}  // namespace purnel
