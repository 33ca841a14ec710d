#pragma once

#include <span>

#include "geom/point.h"

// Which points of a line only repeat the one before them? Those no farther than `same_place` from the last
// one that stays. Unlike `drop_close_points` this may take the line's last point.

namespace purnel {

inline Polyline without_repeats(std::span<const Point> line, double same_place) {
  Polyline kept;
  kept.reserve(line.size());
  for (Point point : line) {
    if (kept.empty() || !(distance(kept.back(), point) <= same_place)) kept.push_back(point);
  }
  return kept;
}

/// Points at its end that repeat the first one go too.
inline Ring ring_without_repeats(std::span<const Point> ring, double same_place) {
  Ring kept = without_repeats(ring, same_place);
  while (kept.size() > 1 && distance(kept.back(), kept.front()) <= same_place) kept.pop_back();
  return kept;
}

}  // namespace purnel
