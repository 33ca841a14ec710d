#include "checks/stitches/stitch_bands.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace purnel {

namespace {

constexpr double far = std::numeric_limits<double>::infinity();

constexpr std::size_t needles_in_a_stretch = 32;
constexpr double needles_for_a_band = 1000;  // fewer are done before another thread has woken up
constexpr double most_bands = 64;
constexpr double lowest_band = 20;  // a line of lettering still has one for every core

constexpr double usual_flat_squares = 16'000'000;
constexpr double flat_squares_for_a_needle = 20;  // take as much memory as one square in a list

}  // namespace

StitchBands::StitchBands(const StitchedDesign& design) : design_(design) {
  for (std::size_t block = 0; block < design.blocks.size(); ++block) {
    for (std::size_t run = 0; run < design.blocks[block].runs.size(); ++run) {
      const Polyline& points = design.blocks[block].runs[run].points;
      needles_ += static_cast<double>(points.size());
      for (std::size_t first = 0; first < points.size(); first += needles_in_a_stretch) {
        Stretch stretch{
            {block, run, first}, std::min(first + needles_in_a_stretch, points.size()), far, -far};
        for (std::size_t i = first > 0 ? first - 1 : 0; i < stretch.end; ++i) {
          stretch.top = std::min(stretch.top, points[i].y);
          stretch.bottom = std::max(stretch.bottom, points[i].y);
        }
        stretches_.push_back(stretch);
      }
    }
  }
}

std::vector<SquareBand> StitchBands::bands(Square first, Square last, double side) const {
  auto first_row = static_cast<double>(first.row);
  double rows = static_cast<double>(last.row) - first_row + 1;
  double wanted = std::min(needles_ / needles_for_a_band, rows * side / lowest_band);
  double count = std::clamp(std::floor(wanted), 1.0, most_bands);
  double most_flat = std::max(usual_flat_squares, flat_squares_for_a_needle * needles_);

  std::vector<SquareBand> bands;
  for (double i = 0; i < count; ++i) {
    double begin = first_row + std::floor(rows * i / count);
    double end = first_row + std::floor(rows * (i + 1) / count);
    bands.push_back({.first = {first.column, to_count<std::int64_t>(begin)},
                     .last = {last.column, to_count<std::int64_t>(end - 1)},
                     .top = i == 0 ? -far : side * begin,
                     .bottom = i + 1 == count ? far : side * end,
                     .most_flat = most_flat * (end - begin) / rows});
  }
  return bands;
}

}  // namespace purnel
