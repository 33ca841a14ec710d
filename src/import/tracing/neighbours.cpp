#include "import/tracing/neighbours.h"

#include <algorithm>

#include "base/parallel.h"

namespace purnel {

namespace {

constexpr std::size_t edges_a_ring = 24;
constexpr double probe_clearance = 3;

std::vector<Point> probes_around(const Shape& rings, double mean_width_mm) {
  const double reach = 10 * mean_width_mm + probe_clearance;
  const WindingIndex inside(rings, FillRule::EvenOdd);
  std::vector<Point> probes;
  for (const Ring& ring : rings) {
    for (std::size_t i = 0; i < ring.size(); i += std::max<std::size_t>(ring.size() / edges_a_ring, 1)) {
      const Point from = ring[i], to = ring[(i + 1) % ring.size()];
      if (from == to) continue;
      const Point middle = (from + to) / 2, along = unit(to - from), aside = Point{-along.y, along.x} * reach;
      for (Point probe : {middle + aside, middle - aside}) {
        if (!inside.contains(probe)) probes.push_back(probe);
      }
    }
  }
  return probes;
}

}  // namespace

Neighbours::Neighbours(std::span<const TracedItem> items, const std::vector<char>& left_out) {
  for (std::size_t i = items.size(); i-- > 0;) {
    if (items[i].is_region() && !left_out[i]) regions_.push_back({i, items[i].bounds, {}});
  }
  parallel_for(regions_.size(), [&](std::size_t i) {
    regions_[i].inside = WindingIndex(items[regions_[i].item].rings, FillRule::EvenOdd);
  });
}

std::vector<Vote> Neighbours::votes_around(const Shape& rings, double mean_width_mm) const {
  const std::vector<Point> probes = probes_around(rings, mean_width_mm);
  const Box probed = box_around(probes);
  std::vector<const Region*> near;
  for (const Region& region : regions_) {
    if (overlap(region.bounds, probed)) near.push_back(&region);
  }

  std::vector<Vote> votes;
  for (Point probe : probes) {
    const auto hit = std::ranges::find_if(near, [&](const Region* region) {
      return holds(region->bounds, probe) && region->inside.contains(probe);
    });
    if (hit == near.end()) continue;
    const auto earlier = std::ranges::find(votes, (*hit)->item, &Vote::item);
    if (earlier == votes.end()) {
      votes.push_back({(*hit)->item, 1});
    } else {
      ++earlier->count;
    }
  }
  return votes;
}

void merge_into_items(std::vector<TracedItem>& items, MergeList merges, double scale) {
  std::vector<std::size_t> targets;
  for (const auto& [target, added] : merges) targets.push_back(target);
  parallel_for(targets.size(), [&](std::size_t i) {
    TracedItem& item = items[targets[i]];
    std::vector<FilledShape>& parts = merges.at(targets[i]);
    parts.push_back({std::move(item.rings), FillRule::EvenOdd});
    rebuild_item(item, union_filled_shapes(parts), scale);
  });
}

}  // namespace purnel
