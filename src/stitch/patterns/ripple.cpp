#include "stitch/patterns/ripple.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/polyline.h"
#include "geom/ring.h"
#include "stitch/patterns/clip_area.h"
#include "stitch/patterns/inset_levels.h"

namespace purnel {

namespace {

constexpr std::size_t most_levels = 500;

/// Rings that start on different sides would be blended right across the shape.
void line_up_starts(std::vector<Shape>& levels) {
  for (std::size_t i = 1; i < levels.size(); ++i) {
    Point start = levels[i - 1].front().front();
    Ring& ring = levels[i].front();
    auto is_nearer = [start](Point a, Point b) { return distance(start, a) < distance(start, b); };
    std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), is_nearer), ring.end());
  }
}

Polyline stitched_ring(Ring ring, double stitch_length) {
  spend(ring_length(ring) / stitch_length * steps_per_point);
  ring.push_back(ring.front());
  return subdivide_polyline(ring, stitch_length);
}

/// Each turn starts on one ring and has drifted over to the next when it comes round.
Polyline blended(const std::vector<Polyline>& loops) {
  Polyline spiral;
  for (std::size_t level = 0; level + 1 < loops.size(); ++level) {
    const Polyline &outer = loops[level], &inner = loops[level + 1];
    for (std::size_t i = 0; i < outer.size(); ++i) {
      double share = static_cast<double>(i) / static_cast<double>(outer.size() - 1);
      Point partner =
          inner.at(to_count<std::size_t>(std::round(static_cast<double>(inner.size() - 1) * share)));
      spiral.push_back(outer[i] + share * (partner - outer[i]));
    }
  }
  spiral.insert(spiral.end(), loops.back().begin(), loops.back().end());
  return spiral;
}

bool stays_in(const ClipArea& area, const Polyline& line) {
  auto leaves = [&area](Point from, Point to) { return !area.holds_stitch(from, to); };
  return std::adjacent_find(line.begin(), line.end(), leaves) == line.end();
}

}  // namespace

std::vector<Polyline> ripple_fill(std::span<const Ring> rings, FillRule rule, double spacing,
                                  double stitch_length, bool spiral) {
  std::vector<Shape> levels = inset_levels(rings, rule, spacing, most_levels);
  bool can_blend =
      spiral && !levels.empty() &&
      std::all_of(levels.begin(), levels.end(), [](const Shape& level) { return level.size() == 1; });
  if (can_blend) line_up_starts(levels);

  std::vector<Polyline> loops;
  for (Shape& level : levels) {
    for (Ring& ring : level) loops.push_back(stitched_ring(std::move(ring), stitch_length));
  }
  if (can_blend) {
    // Where a thin arm ends between two levels, the blend cuts the corner.
    Polyline line = blended(loops);
    if (stays_in(ClipArea(rings, rule), line)) return {std::move(line)};
  }
  return loops;
}

}  // namespace purnel
