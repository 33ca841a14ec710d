#include "import/tracing/fill_angles.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <numbers>

#include "base/parallel.h"
#include "stitch/fill/row_fill.h"

namespace purnel {

namespace {

constexpr std::array candidate_angles = {0, 45, -45, 90, 25, -25};
constexpr int least_contrast = 30;
constexpr double neighbour_distance = 10;
constexpr std::size_t most_points_to_try = 1500;

struct PlacedAngle {
  Box bounds;
  int angle = 0;
};

int angle_between(int a, int b) {
  const int apart = std::abs(a - b) % 180;
  return std::min(apart, 180 - apart);
}

/// All of them when none is clear.
std::vector<int> clear_angles(const Box& bounds, const std::vector<PlacedAngle>& placed) {
  std::vector<int> clear(candidate_angles.begin(), candidate_angles.end());
  for (const PlacedAngle& other : placed) {
    if (!overlap(grown(bounds, neighbour_distance), other.bounds)) continue;
    std::erase_if(clear, [&](int angle) { return angle_between(angle, other.angle) < least_contrast; });
  }
  if (clear.empty()) clear.assign(candidate_angles.begin(), candidate_angles.end());
  return clear;
}

/// Of a coarse fill, which is quick to make and falls apart where a fine one would.
std::size_t count_fill_rows(const Shape& rings, int angle) {
  FillSettings settings;
  settings.angle = angle * std::numbers::pi / 180;
  settings.spacing = 8;
  settings.len = 30;
  settings.min_stitch = 1;
  settings.stagger = 4;
  return fill_rows(rings, FillRule::EvenOdd, settings).runs.size();
}

int best_angle(const Shape& rings, const std::vector<int>& angles) {
  if (angles.size() == 1 || count_points(rings) > most_points_to_try) return angles.front();
  const std::vector<std::size_t> rows =
      parallel_map(angles.size(), [&](std::size_t i) { return count_fill_rows(rings, angles[i]); });
  return angles[static_cast<std::size_t>(std::ranges::min_element(rows) - rows.begin())];
}

}  // namespace

void choose_fill_angles(std::vector<TracedItem>& items) {
  std::vector<PlacedAngle> placed;
  for (TracedItem& item : items) {
    if (!item.is_region() || item.satin) continue;
    const int angle = best_angle(item.rings, clear_angles(item.bounds, placed));
    if (angle != 0) item.fill_angle = angle;
    placed.push_back({item.bounds, angle});
  }
}

}  // namespace purnel
