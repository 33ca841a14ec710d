#include "design/satin/cut_at_joins.h"

#include <fmt/core.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>

#include "design/planner/column_order_trims.h"
#include "design/trims_switch.h"
#include "geom/segment.h"
#include "geom/winding.h"
#include "stitch/satin/column/split_column.h"

namespace purnel {

namespace {

constexpr double shortest_half = 12;
constexpr double join_distance = 7;

// Every trial is a search for the best order.
constexpr std::size_t most_columns = 16;
constexpr std::size_t most_joins = 31;
constexpr std::size_t most_trials = 63;

/// A place where a column can be cut.
struct Join {
  std::size_t column = 0;
  Point point;
};

/// Bit i stands for join i.
using JoinSet = std::uint64_t;

struct CutColumns {
  std::vector<Column> columns;
  std::size_t trims = 0;
};

void report(std::size_t columns, const std::string& outcome) {
  if (reports_cuts()) std::fputs(fmt::format("through: {} columns, {}\n", columns, outcome).c_str(), stderr);
}

/// The columns are open and their rails have points.
std::vector<Join> find_joins(std::span<const Column> columns, std::span<const Point> pinches) {
  std::vector<Shape> outlines;
  for (const Column& column : columns) outlines.push_back(column_outline(column));
  auto is_near_edge = [&](std::size_t i, Point point) {
    return distance_to_ring(point, outlines[i].front()) <= join_distance;
  };
  std::vector<Join> joins;
  auto add = [&](std::size_t i, Point point) {
    if (joins.size() < most_joins && split_column_at(columns[i], point, shortest_half))
      joins.push_back({i, point});
  };

  for (std::size_t own = 0; own < columns.size(); ++own) {
    const Polyline &a = columns[own].rail_a, &b = columns[own].rail_b;
    for (Rung rung : {Rung{a.front(), b.front()}, Rung{a.back(), b.back()}}) {
      Point end = rung.a + (rung.b - rung.a) * 0.5;
      for (std::size_t i = 0; i < columns.size(); ++i)
        if (i != own && (shape_contains(outlines[i], FillRule::EvenOdd, end) || is_near_edge(i, end)))
          add(i, end);
    }
  }
  for (Point pinch : pinches) {
    for (std::size_t i = 0; i < columns.size(); ++i)
      if (is_near_edge(i, pinch)) add(i, pinch);
  }
  return joins;
}

/// The next larger number with as many bits set.
JoinSet next_of_same_size(JoinSet set) {
  JoinSet lowest = set & -set;
  JoinSet carried = set + lowest;
  return carried | (((set ^ carried) >> 2) / lowest);
}

/// Those with the fewest joins first.
std::vector<JoinSet> sets_to_try(std::size_t joins) {
  std::vector<JoinSet> sets;
  for (std::size_t size = 1; size <= joins; ++size) {
    for (JoinSet set = (JoinSet{1} << size) - 1; set >> joins == 0; set = next_of_same_size(set)) {
      if (sets.size() == most_trials) return sets;
      sets.push_back(set);
    }
  }
  return sets;
}

void cut_first_that_can_be(std::vector<Column>& pieces, Point point) {
  for (auto piece = pieces.begin(); piece != pieces.end(); ++piece) {
    auto halves = split_column_at(*piece, point, shortest_half);
    if (!halves) continue;
    *piece = std::move(halves->second);
    pieces.insert(piece, std::move(halves->first));
    return;
  }
}

std::vector<Column> cut_at(std::span<const Column> columns, std::span<const Join> joins, JoinSet chosen) {
  std::vector<Column> all;
  for (std::size_t column = 0; column < columns.size(); ++column) {
    std::vector<Column> pieces{columns[column]};
    for (std::size_t i = 0; i < joins.size(); ++i)
      if ((chosen >> i & 1) != 0 && joins[i].column == column) cut_first_that_can_be(pieces, joins[i].point);
    std::ranges::move(pieces, std::back_inserter(all));
  }
  return all;
}

/// None when no cut gets below the trims of the whole columns.
std::optional<CutColumns> best_cut(std::span<const Column> columns, std::span<const Join> joins,
                                   std::size_t whole) {
  std::optional<CutColumns> best;
  for (JoinSet chosen : sets_to_try(joins.size())) {
    std::vector<Column> cut = cut_at(columns, joins, chosen);
    if (cut.size() > most_columns) continue;
    std::optional<std::size_t> trims = column_order_trims(cut, best ? best->trims : whole);
    if (trims) best = {std::move(cut), *trims};
    if (trims == 0) break;
  }
  return best;
}

}  // namespace

std::vector<Column> cut_columns_at_joins(std::vector<Column> columns, std::span<const Point> pinches) {
  std::size_t count = columns.size();
  if (count < 2) return columns;
  if (count > most_columns || std::ranges::any_of(columns, &Column::closed)) {
    report(count, fmt::format("not cut ({})", count > most_columns ? "too many" : "a ring among them"));
    return columns;
  }
  std::size_t whole = column_order_trims(columns).value_or(0);
  if (whole == 0) return columns;
  std::vector<Join> joins = find_joins(columns, pinches);
  if (joins.empty()) return columns;

  std::optional<CutColumns> best = best_cut(columns, joins, whole);
  std::string outcome =
      best ? fmt::format("cut at {} joins, expecting {}", best->columns.size() - count, best->trims)
           : "no join cut saves one";
  report(count, fmt::format("expected {} cuts whole; {}", whole, outcome));
  return best ? std::move(best->columns) : std::move(columns);
}

}  // namespace purnel
