#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "design/planner/order_problem.h"

namespace purnel {

/// Pieces that hang together, by their indices. Each group is sewn to its end before the next one begins.
using IndexGroup = std::vector<std::size_t>;

/// The indices 0 to `count` − 1, cut wherever one is in another group than the one before it.
std::vector<IndexGroup> group_runs(std::span<const IndexGroup> groups, std::size_t count);

/// Where the thread leaves a finished letter for the next one, which lies within `radius`.
struct ChainJoin {
  Point point;
  double radius = 0;

  /// Whether a piece can be begun from here without a trim.
  bool reaches(const Shape& outline) const;
};

/// The groups of a problem that are still to be sewn. Borrows the problem's lists.
class WaitingGroups {
 public:
  /// With `keep_order` the groups become their `group_runs`.
  WaitingGroups(const OrderProblem& problem, std::vector<IndexGroup> groups);

  bool empty() const { return groups_.empty(); }

  /// The group with the entry nearest to the needle. The first one among equals, without a needle, and when
  /// their order is kept.
  IndexGroup take_next(std::optional<Point> needle);

  /// When `piece` was the last of its letter: its point nearest to the next letter, if that is near enough.
  std::optional<ChainJoin> chain_join_point(const LetterChain& chain, std::size_t piece) const;

 private:
  double distance_to(const IndexGroup& group, Point needle) const;

  OrderProblem problem_;
  std::vector<IndexGroup> groups_;
  std::vector<Polyline> entries_of_piece_;
};

}  // namespace purnel
