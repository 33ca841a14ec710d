#include "stitch/photo/tones/subject.h"

#include <algorithm>
#include <cmath>

#include "image/flood.h"
#include "image/pixel_grid.h"

namespace purnel {

namespace {

bool is_see_through(float alpha) {
  return alpha < 0.5F;
}

/// More than half a percent: rounded corners alone don't make a cut-out.
bool is_cut_out(const ColourGrid& cells) {
  return static_cast<std::size_t>(std::ranges::count_if(cells.alpha, is_see_through)) * 200 >
         cells.alpha.size();
}

/// Judged from the top edge and the upper halves of the sides: further down a portrait has shoulders.
PhotoColour background_colour(const ColourGrid& cells) {
  std::vector<PhotoColour> samples(cells.rgb.data(), cells.rgb.data() + cells.width);
  for (std::size_t row = 0; row < cells.height / 2; ++row) {
    samples.push_back(cells.rgb[row * cells.width]);
    samples.push_back(cells.rgb[(row + 1) * cells.width - 1]);
  }
  PhotoColour median;
  const auto middle = samples.begin() + std::ssize(samples) / 2;
  for (std::size_t channel = 0; channel < 3; ++channel) {
    std::ranges::nth_element(samples, middle, {}, [&](const PhotoColour& colour) { return colour[channel]; });
    median[channel] = (*middle)[channel];
  }
  return median;
}

float difference(const PhotoColour& a, const PhotoColour& b) {
  return std::max({std::abs(a[0] - b[0]), std::abs(a[1] - b[1]), std::abs(a[2] - b[2])});
}

/// A wall may stray far from its colour, but only in small steps: a larger one is the subject's edge. `flood`
/// can't ask that: it doesn't tell from where it comes to a cell.
SubjectMarks all_but_the_surround(const ColourGrid& cells, PixelGrid grid, double tolerance) {
  const auto leeway = static_cast<float>(std::clamp(tolerance, 0.0, 1.0));
  const float most_from_wall = 0.35F * leeway + 0.05F, most_in_one_step = 0.065F * leeway + 0.015F;
  const PhotoColour wall = background_colour(cells);

  SubjectMarks marks(cells.rgb.size(), 1);
  std::vector<std::size_t> stack;
  auto take_if_like_wall = [&](std::size_t cell) {
    if (!marks[cell] || difference(cells.rgb[cell], wall) >= most_from_wall) return;
    marks[cell] = 0;
    stack.push_back(cell);
  };
  for (const PixelBox& side : grid.sides()) grid.for_each_in(side, take_if_like_wall);
  while (!stack.empty()) {
    const std::size_t from = stack.back();
    stack.pop_back();
    grid.for_each_neighbour(from, [&](std::size_t cell) {
      if (difference(cells.rgb[cell], cells.rgb[from]) < most_in_one_step) take_if_like_wall(cell);
    });
  }
  return marks;
}

SubjectMarks by_majority(const SubjectMarks& marks, PixelGrid grid) {
  SubjectMarks voted(marks.size());
  for (std::size_t cell = 0; cell < marks.size(); ++cell) {
    int lead = 0;
    grid.for_each_in(grid.window(cell, 1), [&](std::size_t voter) { lead += marks[voter] ? 1 : -1; });
    voted[cell] = lead > 0;
  }
  return voted;
}

/// Those of less than a tenth of the largest.
void drop_small_regions(SubjectMarks& marks, PixelGrid grid) {
  std::vector<std::vector<std::size_t>> regions;
  SubjectMarks unvisited = marks;
  std::size_t largest = 0;
  for (std::size_t first = 0; first < marks.size(); ++first) {
    if (!unvisited[first]) continue;
    std::vector<std::size_t>& region = regions.emplace_back();
    auto take = [&](std::size_t cell) {
      region.push_back(cell);
      unvisited[cell] = 0;
    };
    flood(
        grid, first, [&](std::size_t cell) { return unvisited[cell] != 0; }, take);
    largest = std::max(largest, region.size());
  }
  for (const std::vector<std::size_t>& region : regions) {
    if (region.size() >= largest / 10) continue;
    for (std::size_t cell : region) marks[cell] = 0;
  }
}

}  // namespace

bool has_see_through(const ColourGrid& cells) {
  return std::ranges::any_of(cells.alpha, is_see_through);
}

SubjectMarks opaque_cells(const ColourGrid& cells) {
  SubjectMarks marks;
  for (float alpha : cells.alpha) marks.push_back(!is_see_through(alpha));
  return marks;
}

SubjectMarks find_subject(const ColourGrid& cells, double tolerance) {
  const PixelGrid grid{cells.width, cells.height};
  SubjectMarks marks = is_cut_out(cells) ? opaque_cells(cells) : all_but_the_surround(cells, grid, tolerance);
  marks = by_majority(by_majority(marks, grid), grid);
  drop_small_regions(marks, grid);
  return marks;
}

}  // namespace purnel
