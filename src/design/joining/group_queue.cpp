#include "design/joining/group_queue.h"

#include <limits>

#include "design/travel/nearest_few.h"
#include "design/travel/reach.h"

namespace purnel {

namespace {

constexpr std::size_t most_tries = 12;

}  // namespace

GroupQueue::GroupQueue(std::vector<PieceGroup> groups,
                       const std::vector<std::vector<std::size_t>>& piece_regions) {
  for (std::size_t group = 0; group < groups.size(); ++group) {
    if (piece_regions.empty()) {
      ready_.push_back({group, std::move(groups[group])});
      continue;
    }
    for (std::size_t i = 0; i < groups[group].size(); ++i) {
      std::size_t number = piece_regions[group][i];
      if (number >= regions_.size()) regions_.resize(number + 1);
      Region& region = regions_[number];
      if (region.empty() || region.back().group != group) region.push_back({group, {}});
      region.back().pieces.push_back(std::move(groups[group][i]));
    }
  }
  std::erase_if(regions_, [](const Region& region) { return region.empty(); });
}

std::optional<QueuedGroup> GroupQueue::next(std::optional<Point> needle, bool can_travel,
                                            TravelContext& context) {
  if (ready_.empty()) {
    if (regions_.empty()) return std::nullopt;
    std::size_t chosen = choose_region(needle, can_travel, context);
    std::swap(regions_[chosen], regions_.back());
    for (QueuedGroup& group : regions_.back()) ready_.push_back(std::move(group));
    regions_.pop_back();
  }
  QueuedGroup group = std::move(ready_.front());
  ready_.pop_front();
  return group;
}

std::size_t GroupQueue::choose_region(std::optional<Point> needle, bool can_travel,
                                      TravelContext& context) const {
  if (!needle) return 0;
  struct WayIn {
    std::size_t region;
    Point entry;
  };
  NearestFew<WayIn> nearest(can_travel ? most_tries : 1);
  for (std::size_t i = 0; i < regions_.size(); ++i) {
    WayIn way{i, {}};
    double shortest = std::numeric_limits<double>::infinity();
    auto consider = [&](double away, Point entry) {
      if (!(away < shortest)) return;
      shortest = away;
      way.entry = entry;
    };
    for (const StitchPiece& piece : regions_[i].front().pieces) {
      EntryVertex vertex = nearest_vertex(piece, *needle);
      consider(vertex.distance, piece.points[vertex.index]);
      if (piece.reversed) consider(distance(*needle, piece.reversed->front()), piece.reversed->front());
    }
    nearest.add(shortest, way);
  }
  for (const WayIn& way : nearest.candidates()) {
    if (!can_travel) break;
    TravelResult travel = context.find_travel(*needle, way.entry, false, true);
    if (travel.points && !travel.shown) return way.region;
  }
  return nearest.candidates().front().region;
}

std::vector<const PieceGroup*> GroupQueue::waiting() const {
  std::vector<const PieceGroup*> waiting;
  for (const Region& region : regions_) waiting.push_back(&region.front().pieces);
  return waiting;
}

}  // namespace purnel
