/*
 * Turns a grid of colours into one of darkness and answers lookups by places in mm. The levels are
 * stretched by the kept cells alone, before bleeding writes into the others. A darkness lookup
 * blends four cells, while the kept mark comes from the single cell that holds the place.
 */
#include "stitch/photo/tones/darkness_map.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "image/pixel_grid.h"

namespace purnel {

namespace {

/// Stretching a narrower range of darkness would only show its noise.
constexpr float least_range = 0.05F;
constexpr int bleeding_cells = 3;

/// By the weights of ITU-R BT.601.
float darkness_of(const PhotoColour& colour) {
  return 1 - (0.299F * colour[0] + 0.587F * colour[1] + 0.114F * colour[2]);
}

// Reorders `values`, which must not be empty; a second call on the same list still answers
// rightly. Of 201 values, a share of 0.01 picks index 2 in rising order.
float percentile(std::vector<float>& values, double share) {
  const auto place = values.begin() + std::lround(share * static_cast<double>(values.size() - 1));
  std::ranges::nth_element(values, place);
  return *place;
}

void stretch_levels(DarknessMap& map) {
  std::vector<float> counted;
  for (std::size_t cell = 0; cell < map.darkness.size(); ++cell) {
    if (!map.keep || (*map.keep)[cell]) counted.push_back(map.darkness[cell]);
  }
  if (counted.empty()) return;
  const float lightest = percentile(counted, 0.01), range = percentile(counted, 0.99) - lightest;
  if (range <= least_range) return;
  // Cells that aren't kept are stretched too. With `lightest` 0.2 and `range` 0.5, a darkness of
  // 0.45 becomes 0.5.
  for (float& darkness : map.darkness) darkness = std::clamp((darkness - lightest) / range, 0.0F, 1.0F);
}

/// The two cells of a row or column whose centres a place lies between.
struct Between {
  std::size_t before, after;
  double share;  // of the way from one to the other

  Between(double place, double length, std::size_t cells) {
    const auto count = static_cast<double>(cells);
    // Centres lie half a cell in: with 4 cells over 40 mm, a place at 12 mm gives 0.7, between
    // cells 0 and 1. At 40 mm, 3.5 is clamped to 3 and both cells are the last.
    const double centres = std::clamp(count * place / length - 0.5, 0.0, count - 1);
    before = to_count<std::size_t>(centres);
    after = std::min(before + 1, cells - 1);
    share = centres - static_cast<double>(before);
  }

  double blend(double at_before, double at_after) const { return (1 - share) * at_before + share * at_after; }
};

std::size_t cell_holding(double place, double length, std::size_t cells) {
  // A place on the far edge would give `cells`, one past the last index.
  return std::min(to_count<std::size_t>(static_cast<double>(cells) * place / length), cells - 1);
}

}  // namespace

DarknessMap darkness_grid(const ColourGrid& cells, std::optional<SubjectMarks> keep, double width_mm,
                          double height_mm) {
  DarknessMap map{
      std::vector<float>(cells.rgb.size()), cells.width, cells.height, width_mm, height_mm, std::move(keep)};
  std::ranges::transform(cells.rgb, map.darkness.begin(), darkness_of);
  stretch_levels(map);
  return map;
}

void bleed_subject(DarknessMap& map) {
  const PixelGrid grid{map.cols, map.rows};
  // A copy: `keep` itself stays unchanged, so `is_kept` still says no for the cells filled here.
  SubjectMarks reached = map.keep.value();
  for (int pass = 0; pass < bleeding_cells; ++pass) {
    // Reading the marks from before the pass keeps cells filled in it from feeding others until
    // the next one, whatever the scan order.
    const SubjectMarks before = reached;
    for (std::size_t cell = 0; cell < before.size(); ++cell) {
      if (before[cell]) continue;
      float sum = 0, count = 0;
      grid.for_each_in(grid.window(cell, 1), [&](std::size_t neighbour) {
        if (!before[neighbour]) return;
        sum += map.darkness[neighbour];
        ++count;
      });
      if (count == 0) continue;
      map.darkness[cell] = sum / count;
      reached[cell] = 1;
    }
  }
}

double darkness_at(const DarknessMap& map, Point place) {
  const Between across(place.x, map.width_mm, map.cols), down(place.y, map.height_mm, map.rows);
  auto in_row = [&](std::size_t row) {
    return across.blend(map.darkness[row * map.cols + across.before],
                        map.darkness[row * map.cols + across.after]);
  };
  return down.blend(in_row(down.before), in_row(down.after));
}

bool is_kept(const DarknessMap& map, Point place) {
  if (!map.keep) return true;
  return (*map.keep)[cell_holding(place.y, map.height_mm, map.rows) * map.cols +
                     cell_holding(place.x, map.width_mm, map.cols)];
}

}  // namespace purnel
