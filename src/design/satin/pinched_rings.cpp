#include "design/satin/pinched_rings.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <utility>

#include "base/numbers.h"

namespace purnel {

namespace {

/// The two visits of the point that the ring first comes back to.
std::optional<std::pair<std::ptrdiff_t, std::ptrdiff_t>> find_pinch(const Ring& ring) {
  auto whole = [](double coordinate) { return to_count<std::int64_t>(std::round(coordinate * 1e6)); };
  std::map<std::pair<std::int64_t, std::int64_t>, std::ptrdiff_t> first_visits;
  std::ptrdiff_t now = 0;
  for (Point point : ring) {
    std::ptrdiff_t first = first_visits.try_emplace({whole(point.x), whole(point.y)}, now).first->second;
    if (now - first >= 3 && std::ssize(ring) - (now - first) >= 3) return std::pair(first, now);
    ++now;
  }
  return std::nullopt;
}

}  // namespace

UnpinchedRings split_at_pinches(const Shape& rings) {
  UnpinchedRings result;
  Shape stack(rings.rbegin(), rings.rend());
  while (!stack.empty()) {
    Ring ring = std::move(stack.back());
    stack.pop_back();
    auto pinch = find_pinch(ring);
    if (!pinch) {
      result.rings.push_back(std::move(ring));
      continue;
    }
    // From the point after the first visit on, the loop and the rest each end in the pinch.
    std::rotate(ring.begin(), ring.begin() + pinch->first + 1, ring.end());
    auto rest = ring.begin() + (pinch->second - pinch->first);
    result.pinches.push_back(ring.back());
    stack.emplace_back(rest, ring.end());
    stack.emplace_back(ring.begin(), rest);
  }
  return result;
}

}  // namespace purnel
