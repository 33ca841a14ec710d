#include "tracer/flat_logo/regions/holes.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "geom/winding.h"

namespace purnel {

TransparentCells::TransparentCells(const LogoCoverage& coverage)
    : grid_(coverage.grid), to_the_left_((grid_.width + 1) * grid_.height) {
  parallel_for(grid_.height, [&](std::size_t y) {
    std::uint16_t* row = &to_the_left_[y * (grid_.width + 1)];
    for (std::size_t x = 0; x < grid_.width; ++x) {
      row[x + 1] = row[x] + (coverage.layer_map[y * grid_.width + x] == coverage.layers.transparent());
    }
  });
}

std::size_t TransparentCells::count_inside(const Ring& ring) const {
  auto centres_before = [](double place, std::size_t count) {
    return std::min(to_count<std::size_t>(std::ceil(place - 0.5)), count);
  };
  // Where the ring crosses a row one way, all cells to the left are added; the other way, taken off again.
  std::ptrdiff_t count = 0;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const Point from = ring[i], to = ring[(i + 1) % ring.size()];
    const std::size_t end = centres_before(std::max(from.y, to.y), grid_.height);
    for (std::size_t y = centres_before(std::min(from.y, to.y), grid_.height); y < end; ++y) {
      const double x = from.x + (static_cast<double>(y) + 0.5 - from.y) * (to.x - from.x) / (to.y - from.y);
      const int left = to_the_left_[y * (grid_.width + 1) + centres_before(x, grid_.width)];
      count += to.y > from.y ? left : -left;
    }
  }
  return static_cast<std::size_t>(std::abs(count));
}

std::vector<RawRegion> assign_holes(std::size_t layer, std::vector<ZeroLine> rings) {
  std::vector<RawRegion> regions;
  std::vector<Ring> holes;
  for (ZeroLine& ring : rings) {
    if (ring.is_hole) {
      holes.push_back(std::move(ring.points));
    } else {
      regions.push_back({layer, std::move(ring), {}});
    }
  }
  if (holes.empty()) return regions;

  std::vector<WindingIndex> insides;
  for (const RawRegion& region : regions)
    insides.emplace_back(std::span(&region.outer.points, 1), FillRule::EvenOdd);
  for (Ring& hole : holes) {
    RawRegion* smallest = nullptr;
    for (std::size_t i = 0; i < regions.size(); ++i) {
      if (smallest && regions[i].outer.area >= smallest->outer.area) continue;
      if (insides[i].contains(hole.front())) smallest = &regions[i];
    }
    if (smallest) smallest->holes.push_back(std::move(hole));
  }
  return regions;
}

}  // namespace purnel
