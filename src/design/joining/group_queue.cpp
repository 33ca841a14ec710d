#include "design/joining/group_queue.h"

#include <limits>

#include "base/budget.h"
#include "design/joining/areas.h"
#include "design/travel/nearby/nearest_few.h"
#include "design/travel/reach.h"

namespace purnel {

namespace {

constexpr std::size_t most_tries = 12;

}  // namespace

GroupQueue::GroupQueue(const ObjectStitches& stitches, bool by_area) {
  if (!by_area || stitches.piece_regions.empty()) {
    for (std::size_t i = 0; i < stitches.groups.size(); ++i) ready_.push_back({i, stitches.groups[i]});
    return;
  }
  for (const SewnArea& area : groups_by_area(stitches)) {
    std::vector<QueuedGroup>& waiting = areas_.emplace_back();
    for (const AreaGroup& group : area) {
      waiting.push_back({group.group, {}});
      for (const StitchPiece* piece : group.pieces) waiting.back().pieces.push_back(*piece);
    }
  }
}

std::optional<QueuedGroup> GroupQueue::next(std::optional<Point> needle, bool can_travel,
                                            TravelContext& context) {
  if (ready_.empty()) {
    if (areas_.empty()) return std::nullopt;
    std::size_t chosen = choose_area(needle, can_travel, context);
    std::swap(areas_[chosen], areas_.back());
    for (QueuedGroup& group : areas_.back()) ready_.push_back(std::move(group));
    areas_.pop_back();
  }
  QueuedGroup group = std::move(ready_.front());
  ready_.pop_front();
  return group;
}

std::size_t GroupQueue::choose_area(std::optional<Point> needle, bool can_travel,
                                    TravelContext& context) const {
  if (!needle) return 0;
  struct WayIn {
    std::size_t area;
    Point entry;
  };
  spend(static_cast<double>(areas_.size()) * 4);  // and as much to look ahead from its last piece
  NearestFew<WayIn> nearest(can_travel ? most_tries : 1);
  for (std::size_t i = 0; i < areas_.size(); ++i) {
    WayIn way{i, {}};
    double shortest = std::numeric_limits<double>::infinity();
    nearest_vertices(areas_[i].front().pieces, *needle, [&](const PieceCandidate& candidate) {
      if (!(candidate.vertex.distance < shortest)) return;
      shortest = candidate.vertex.distance;
      way.entry = candidate.entry;
    });
    nearest.add(shortest, way);
  }
  for (const WayIn& way : nearest.candidates()) {
    if (!can_travel) break;
    TravelResult travel = context.find_travel(*needle, way.entry, false, true);
    if (travel.points && !travel.shown) return way.area;
  }
  return nearest.candidates().front().area;
}

std::vector<const PieceGroup*> GroupQueue::waiting() const {
  std::vector<const PieceGroup*> waiting;
  for (const std::vector<QueuedGroup>& area : areas_) waiting.push_back(&area.front().pieces);
  return waiting;
}

}  // namespace purnel
