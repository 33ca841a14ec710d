#include "design/planner/waiting_groups.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

#include "base/budget.h"
#include "geom/box.h"
#include "geom/segment.h"

namespace purnel {

namespace {

struct NearestPoint {
  Point point;
  double squared_distance = std::numeric_limits<double>::infinity();
};

/// The first of equally near ones.
NearestPoint nearest_point_on_rings(const Shape& rings, Point to) {
  NearestPoint nearest;
  for (const Ring& ring : rings) {
    for (std::size_t i = 0; ring.size() >= 2 && i < ring.size(); ++i) {
      Point start = ring[i], end = ring[(i + 1) % ring.size()];
      Point point = start + nearest_fraction(to, start, end) * (end - start);
      double squared = dot(point - to, point - to);
      if (squared < nearest.squared_distance) nearest = {point, squared};
    }
  }
  return nearest;
}

}  // namespace

std::vector<IndexGroup> group_runs(std::span<const IndexGroup> groups, std::size_t count) {
  std::vector<std::size_t> group_of_index(count);
  for (std::size_t group = 0; group < groups.size(); ++group)
    for (std::size_t index : groups[group]) group_of_index.at(index) = group;

  std::vector<IndexGroup> runs;
  for (std::size_t i = 0; i < count; ++i) {
    if (i == 0 || group_of_index[i] != group_of_index[i - 1]) runs.emplace_back();
    runs.back().push_back(i);
  }
  return runs;
}

bool ChainJoin::reaches(const Shape& outline) const {
  return holds(grown(box_around(outline), radius), point) &&
         nearest_point_on_rings(outline, point).squared_distance <= radius * radius;
}

WaitingGroups::WaitingGroups(const OrderProblem& problem, std::vector<IndexGroup> groups)
    : problem_(problem),
      groups_(problem.keep_order ? group_runs(groups, problem.outlines.size()) : std::move(groups)),
      entries_of_piece_(problem.outlines.size()) {
  for (const PieceEntry& entry : problem.entries) entries_of_piece_.at(entry.piece).push_back(entry.entry);
}

double WaitingGroups::distance_to(const IndexGroup& group, Point needle) const {
  double nearest = std::numeric_limits<double>::infinity();
  for (std::size_t piece : group)
    for (Point entry : entries_of_piece_[piece]) nearest = std::min(nearest, distance(needle, entry));
  return nearest;
}

IndexGroup WaitingGroups::take_next(std::optional<Point> needle) {
  auto next = groups_.begin();
  if (needle && !problem_.keep_order && !problem_.keep_groups) {
    spend(static_cast<double>(problem_.entries.size()) / 2);
    std::vector<double> distances;
    for (const IndexGroup& group : groups_) distances.push_back(distance_to(group, *needle));
    next += std::ranges::min_element(distances) - distances.begin();
  }
  IndexGroup group = std::move(*next);
  groups_.erase(next);
  return group;
}

std::optional<ChainJoin> WaitingGroups::chain_join_point(const LetterChain& chain, std::size_t piece) const {
  std::optional<std::size_t> stage = chain.stage_of(piece);
  std::optional<double> radius = chain.join_distance_after(piece);
  if (!radius) return std::nullopt;

  const Shape& outline = problem_.outlines[piece];
  Box reach = grown(box_around(outline), *radius);
  NearestPoint nearest;
  for (std::size_t other : groups_ | std::views::join) {
    std::optional<std::size_t> other_stage = chain.stage_of(other);
    if (other_stage == stage) return std::nullopt;
    if (other_stage != *stage + 1) continue;
    for (Point vertex : problem_.outlines[other] | std::views::join) {
      if (!holds(reach, vertex)) continue;
      NearestPoint found = nearest_point_on_rings(outline, vertex);
      if (found.squared_distance < nearest.squared_distance) nearest = found;
    }
  }
  if (!(nearest.squared_distance <= *radius * *radius)) return std::nullopt;
  return ChainJoin{nearest.point, *radius};
}

}  // namespace purnel
