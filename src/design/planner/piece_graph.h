#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "design/planner/order_problem.h"
#include "design/planner/waiting_groups.h"

namespace purnel {

/// The pieces within a hop of a point.
struct NearbyPieces {
  std::vector<std::size_t> nearest_first;
  PieceSet all = 0;
};

/// All that the order search needs to know of where at most 64 pieces lie. Borrows the problem's lists.
struct PieceGraph {
  OrderProblem problem;
  BitRows reach;                       // within a hop of each other
  BitRows close;                       // touching: thread can run from one under the other
  BitRows letters;                     // linked by pieces that touch: the same letter, or joined script
  std::vector<NearbyPieces> at_exit;   // of each entry
  NearbyPieces at_needle;              // empty without a needle
  std::vector<IndexGroup> components;  // that `reach` connects

  /// Equal for graphs that are equal but for the needle.
  std::uint64_t key = 0;

  /// The gap between two pieces that the thread just goes across.
  double hop_between(std::size_t a, std::size_t b) const {
    return has_piece(letters[a], b) ? problem.hop_within : problem.hop;
  }
};

/// None without pieces, and for more than 64.
std::optional<PieceGraph> piece_graph(const OrderProblem& problem);

}  // namespace purnel
