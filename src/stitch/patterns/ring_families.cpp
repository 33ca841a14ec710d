#include "stitch/patterns/ring_families.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <limits>
#include <span>
#include <utility>

#include "base/budget.h"
#include "geom/box.h"
#include "geom/ring.h"
#include "geom/segment.h"

namespace purnel {

namespace {

struct Member {
  Ring ring;
  Box box;
  std::vector<std::size_t> inner = {};  // the rings of the next level that it is nearest to
};

std::size_t nearest_ring(std::span<const Member> rings, Point point) {
  spend(static_cast<double>(rings.size()) / 2);
  std::size_t nearest = 0;
  double nearest_distance = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < rings.size(); ++i) {
    if (!holds(grown(rings[i].box, nearest_distance), point)) continue;
    spend(static_cast<double>(rings[i].ring.size()));
    double here = distance_to_ring(point, rings[i].ring);
    if (!(here < nearest_distance)) continue;
    nearest = i;
    nearest_distance = here;
  }
  return nearest;
}

std::vector<Member> linked_members(std::vector<Shape> levels) {
  std::vector<Member> members;
  std::size_t level_before = 0;
  for (Shape& level : levels) {
    std::size_t first = members.size();
    for (Ring& ring : level) {
      if (first > 0) {
        std::span<const Member> before = std::span(members).subspan(level_before, first - level_before);
        members[level_before + nearest_ring(before, ring.front())].inner.push_back(members.size());
      }
      Box box = box_around(ring);
      members.push_back({std::move(ring), box});
    }
    level_before = first;
  }
  return members;
}

/// The families that begin with one edge of the shape, from there inwards.
std::vector<Shape> families_from(std::size_t edge, std::span<Member> members) {
  std::vector<Shape> families;
  std::vector<std::size_t> starts = {edge};
  while (!starts.empty()) {
    Shape& family = families.emplace_back();
    std::vector<std::size_t> next = {starts.back()};
    starts.pop_back();
    while (next.size() == 1) {
      Member& member = members[next[0]];
      family.push_back(std::move(member.ring));
      next = member.inner;
    }
    starts.insert(starts.end(), next.begin(), next.end());
  }
  return families;
}

}  // namespace

std::vector<Shape> ring_families(std::vector<Shape> levels) {
  std::size_t edges = levels.empty() ? 0 : levels[0].size();
  std::vector<Member> members = linked_members(std::move(levels));
  std::vector<Shape> families;
  for (std::size_t edge = 0; edge < edges; ++edge) {
    bool is_hole = signed_area(members[edge].ring) < 0;
    std::vector<Shape> more = families_from(edge, members);
    if (is_hole) {
      std::reverse(more.begin(), more.end());
      for (Shape& family : more) std::reverse(family.begin(), family.end());
    }
    std::move(more.begin(), more.end(), std::back_inserter(families));
  }
  return families;
}

}  // namespace purnel
