#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "design/planner/piece_graph.h"

namespace purnel {

/// One component of a graph, and how things stand when its turn comes.
struct ComponentTask {
  PieceSet pieces = 0;
  PieceSet sewn = 0;
  PieceSet free_starts = 0;  // beginning with one of these takes no trim
  std::optional<std::size_t> last_entry;
  std::optional<Point> needle;
  NearbyPieces at_needle;
  KnownTransitions known;  // those that can come up here
  std::size_t cut_bound = no_cut_bound;
  std::function<bool(Point)> end_test;  // only for the last component
};

struct ComponentPlan {
  std::optional<PieceOrder> order;
  std::size_t steps = 0;
  std::vector<std::pair<Point, bool>> end_answers;  // of the end test, on which the order rests
};

/// Depth first, nearest entry first, giving up on whatever can't beat the best order so far. Where 30,000
/// steps aren't enough, a beam search tries to beat that order. There may then still be a better one, or one
/// within the bound after all. The beam spends from the budget, and doesn't count among the `steps`.
ComponentPlan search_component(const PieceGraph& graph, const ComponentTask& task);

}  // namespace purnel
