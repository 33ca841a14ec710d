#include "design/planner/order_search.h"

#include <algorithm>
#include <ranges>
#include <unordered_map>

#include "base/numbers.h"

namespace purnel {

namespace {

constexpr std::size_t step_budget = 30'000;

double squared_distance(Point a, Point b) {
  return dot(b - a, b - a);
}

class OrderSearch {
 public:
  OrderSearch(const PieceGraph& graph, const ComponentTask& task)
      : graph_(graph), task_(task), bound_(task.cut_bound), after_entry_(graph.problem.entries.size()) {}

  ComponentPlan run() && {
    visit(task_.sewn, start_, 0);
    if (plan_.order) plan_.order->search_steps = plan_.steps;
    return std::move(plan_);
  }

 private:
  using KnownSteps = std::ranges::subrange<KnownTransitions::const_iterator>;

  struct NextEntry {
    std::size_t entry = 0;
    std::size_t piece = 0;
    bool is_within_hop = false;
  };

  /// What is known of one place of the needle: its start, or the exit of an entry.
  struct Position {
    std::vector<NextEntry> nearest_first;
    std::unordered_map<PieceSet, std::size_t> least_cuts;  // with which it was come to, by what was sewn
  };

  bool is_spent() const { return plan_.steps >= step_budget && !graph_.problem.keep_order; }

  void visit(PieceSet sewn, Position& position, std::size_t cuts) {
    ++plan_.steps;
    PieceSet left = task_.pieces & ~sewn;
    if (cuts >= bound_ || cuts + cuts_between_groups(left) >= bound_) return;
    auto [least, is_new] = position.least_cuts.try_emplace(sewn, cuts);
    if (!is_new && least->second <= cuts) return;
    least->second = cuts;

    if (left == 0)
      finish(cuts);
    else
      try_next_entries(sewn, position, cuts);
  }

  /// Each group of pieces that has come loose from the others will take a trim.
  std::size_t cuts_between_groups(PieceSet left) const {
    std::size_t groups = 0;
    for (; left != 0; ++groups) left &= ~bitset_closure(lowest_piece(left), ~left, graph_.reach);
    return groups == 0 ? 0 : groups - 1;
  }

  void try_next_entries(PieceSet sewn, Position& position, std::size_t cuts) {
    if (position.nearest_first.empty()) position.nearest_first = entries_nearest_first();
    PieceSet left = task_.pieces & ~sewn;
    PieceSet allowed = graph_.problem.keep_order ? only_piece(lowest_piece(left)) : left;
    PieceSet free_starts = placed_.empty() ? task_.free_starts : 0;
    PieceSet connected = connected_pieces(sewn);
    KnownSteps known = known_steps(sewn);
    for (const NextEntry& next : position.nearest_first) {
      if (!has_piece(allowed, next.piece)) continue;
      if (is_spent()) return;
      bool takes_trim = !next.is_within_hop && !has_piece(connected, next.piece);
      for (const auto& [step, took_trim] : known)
        if (step.to == next.entry) takes_trim = took_trim;
      if (has_piece(free_starts, next.piece)) takes_trim = false;
      placed_.push_back(next.entry);
      visit(sewn | only_piece(next.piece), after_entry_[next.entry], cuts + takes_trim);
      placed_.pop_back();
    }
  }

  /// Those from where the needle is that have been tried out; as a rule none.
  KnownSteps known_steps(PieceSet sewn) const {
    std::optional<std::size_t> from = placed_.empty() ? task_.last_entry : placed_.back();
    return {task_.known.lower_bound({sewn, from, 0}),
            task_.known.lower_bound({sewn, from, after_entry_.size()})};
  }

  std::vector<NextEntry> entries_nearest_first() const {
    const OrderProblem& problem = graph_.problem;
    std::optional<Point> needle = placed_.empty() ? task_.needle : problem.entries[placed_.back()].exit;
    auto away = [&](std::size_t i) {
      return needle ? squared_distance(*needle, problem.entries[i].entry) : 0;
    };
    std::vector<NextEntry> entries;
    for (std::size_t i = 0; i < problem.entries.size(); ++i) {
      std::size_t piece = problem.entries[i].piece;
      if (has_piece(task_.pieces, piece)) entries.push_back({i, piece, away(i) <= problem.hop * problem.hop});
    }
    std::ranges::stable_sort(entries, total_less, [&](const NextEntry& next) { return away(next.entry); });
    return entries;
  }

  /// The pieces that the thread can get to under pieces yet to be sewn: it enters the nearest one, may run
  /// through all that touch, hop once, and run on through all that touch there.
  PieceSet connected_pieces(PieceSet sewn) const {
    const NearbyPieces& nearby = placed_.empty() ? task_.at_needle : graph_.at_exit[placed_.back()];
    auto nearest =
        std::ranges::find_if(nearby.nearest_first, [sewn](auto piece) { return !has_piece(sewn, piece); });
    if (nearest == nearby.nearest_first.end()) return 0;
    PieceSet reached =
        (nearby.all | related_to(bitset_closure(*nearest, sewn, graph_.close), graph_.reach)) & ~sewn;

    PieceSet connected = 0;
    for (; reached != 0; reached &= ~connected)
      connected |= bitset_closure(lowest_piece(reached), sewn, graph_.close);
    return connected;
  }

  void finish(std::size_t cuts) {
    if (task_.end_test && !can_go_on_from(graph_.problem.entries[placed_.back()].exit)) ++cuts;
    if (plan_.order && cuts >= plan_.order->cuts) return;
    if (!plan_.order) plan_.order.emplace().first = placed_;
    plan_.order->best = placed_;
    plan_.order->cuts = cuts;
    bound_ = std::min(bound_, cuts);
  }

  bool can_go_on_from(Point exit) {
    for (auto [point, answer] : plan_.end_answers)
      if (point == exit) return answer;
    return plan_.end_answers.emplace_back(exit, task_.end_test(exit)).second;
  }

  const PieceGraph& graph_;
  const ComponentTask& task_;
  std::size_t bound_;
  Position start_;
  std::vector<Position> after_entry_;
  std::vector<std::size_t> placed_;
  ComponentPlan plan_;
};

}  // namespace

ComponentPlan search_component(const PieceGraph& graph, const ComponentTask& task) {
  return OrderSearch(graph, task).run();
}

}  // namespace purnel
