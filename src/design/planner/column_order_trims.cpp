#include "design/planner/column_order_trims.h"

#include <vector>

#include "base/budget.h"
#include "design/planner/plan_order.h"

namespace purnel {

std::optional<std::size_t> column_order_trims(std::span<const Column> columns, std::size_t limit) {
  constexpr double hop = 7;  // less than the real one: the stitches don't end exactly where the rails do
  constexpr double steps_per_state = 3;
  std::vector<Shape> outlines;
  std::vector<PieceEntry> entries;
  for (const Column& column : columns) {
    if (column.rail_a.empty() || column.rail_b.empty()) return std::nullopt;
    Rung start{column.rail_a.front(), column.rail_b.front()}, end{column.rail_a.back(), column.rail_b.back()};
    for (Point exit : {end.a, end.b}) entries.push_back({outlines.size(), middle(start), exit});
    for (Point exit : {start.a, start.b}) entries.push_back({outlines.size(), middle(end), exit});
    outlines.push_back(column_outline(column));
  }
  PlanMemo memo;
  std::optional<PieceOrder> order =
      plan_colour_pass({.outlines = outlines, .entries = entries, .hop = hop}, {.cut_bound = limit}, memo);
  for (const auto& [key, plan] : memo) spend(steps_per_state * static_cast<double>(plan.steps));
  return order && order->cuts < limit ? std::optional(order->cuts) : std::nullopt;
}

}  // namespace purnel
