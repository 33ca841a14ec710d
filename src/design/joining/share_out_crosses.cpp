#include "design/joining/share_out_crosses.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <optional>
#include <span>

#include "base/numbers.h"
#include "design/stitch_lengths.h"

namespace purnel {

namespace {

/// Whose half of a cross a stitch is; none for one along the side of a cell.
std::optional<std::size_t> owner_of(std::span<const OwnCells> cells, double size, Point from, Point to) {
  const Point way = to - from, middle = (from + to) / 2 / size;
  constexpr double least_slant = 1;
  if (std::fmin(std::abs(way.x), std::abs(way.y)) < least_slant) return std::nullopt;
  const int row = to_count<int>(std::floor(middle.y)), column = to_count<int>(std::floor(middle.x));
  const auto found = std::ranges::partition_point(cells, [row, column](const OwnCells& own) {
    return own.cells.row < row || (own.cells.row == row && own.cells.right <= column);
  });
  if (found == cells.end() || found->cells.row != row || found->cells.left > column) return std::nullopt;
  return found->object;
}

/// The owners of a run in which all the crosses pass for those of `united`.
std::vector<RunOwner> shared_out(const std::vector<RunOwner>& run, const Polyline& points, std::size_t united,
                                 std::span<const OwnCells> cells, double size) {
  std::vector<RunOwner> shared;
  for (std::size_t k = 0; k < run.size(); ++k) {
    shared.push_back(run[k]);
    if (run[k].object != united) continue;
    const std::size_t end = k + 1 < run.size() ? run[k + 1].first_point : points.size();
    bool has_cross = false;
    for (std::size_t i = std::max<std::size_t>(run[k].first_point, 1); i < end; ++i) {
      const std::optional<std::size_t> owner = owner_of(cells, size, points[i - 1], points[i]);
      if (!owner) continue;
      if (!has_cross)
        shared.back().object = *owner;  // The way to the first cross belongs to that.
      else if (shared.back().object != *owner)
        shared.push_back({i, *owner});
      has_cross = true;
    }
  }
  return shared;
}

}  // namespace

void share_out_crosses(const PlanWorkItem& item, SewnSection& section) {
  constexpr std::size_t stitches_per_cross = 4;
  section.stitch_counts.clear();
  for (std::size_t i = 0; i < item.members.size(); ++i)
    section.stitch_counts.emplace_back(item.members[i], stitches_per_cross * item.crosses.counts.at(i));
  const double size = cross_cell(item.body->params);
  for (std::size_t block = 0; block < section.design.blocks.size(); ++block) {
    const std::vector<StitchRun>& runs = section.design.blocks[block].runs;
    for (std::size_t run = 0; run < runs.size(); ++run) {
      std::vector<RunOwner>& of_run = section.design.owners[block][run];
      of_run = shared_out(of_run, runs[run].points, item.members.front(), item.crosses.cells, size);
    }
  }
}

}  // namespace purnel
