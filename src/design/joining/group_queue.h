#pragma once

#include <cstddef>
#include <deque>
#include <optional>
#include <vector>

#include "design/objects/object_stitches.h"
#include "design/travel/find_travel.h"

namespace purnel {

/// Pieces that may change places, with the number that their group has in `ObjectStitches`.
struct QueuedGroup {
  std::size_t group = 0;
  PieceGroup pieces;
};

/// The groups of an object in the order in which they are sewn.
///
/// A fill that falls apart into separate areas is sewn area by area, underlay and top of each together;
/// the next area is the nearest that the thread can get to unseen.
class GroupQueue {
 public:
  /// Without `by_area` the groups keep their order, also where the object falls into areas.
  GroupQueue(const ObjectStitches& stitches, bool by_area);

  /// The next group; none when all are taken. `needle` is where the thread is. With `can_travel` the area
  /// may be reached by travel, else only the distance counts.
  std::optional<QueuedGroup> next(std::optional<Point> needle, bool can_travel, TravelContext& context);

  bool is_empty() const { return ready_.empty() && areas_.empty(); }
  bool has_ready_group() const { return !ready_.empty(); }

  /// What is sewn first in each of the areas that wait.
  std::vector<const PieceGroup*> waiting() const;

 private:
  std::size_t choose_area(std::optional<Point> needle, bool can_travel, TravelContext& context) const;

  std::deque<QueuedGroup> ready_;
  std::vector<std::vector<QueuedGroup>> areas_;
};

}  // namespace purnel
