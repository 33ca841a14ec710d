/*
 * Files boxes in square cells, so that a lookup reads a few lists instead of every box. The
 * constructor first settles the size of the cells, then files each entry's index in every cell
 * that its box touches. Lookups turn their place into cells by the same function as the filing, so
 * a box and a query that meet share a cell.
 */
#include "tracer/containment/box_grid.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/numbers.h"

namespace purnel {
namespace {

constexpr std::size_t most_cells_per_box = 32;

}  // namespace

BoxGrid::BoxGrid(std::span<const Entry> entries, PixelGrid picture) {
  const auto width = static_cast<double>(picture.width), height = static_cast<double>(picture.height);
  const std::size_t count = std::max<std::size_t>(entries.size(), 1);
  auto cells_along = [&](double length) {
    return std::max<std::size_t>(to_count<std::size_t>(std::ceil(length / side_)), 1);
  };
  // Starts at about one cell for each box: 25 boxes on 100 by 100 pixels give a side of 20 and 5
  // by 5 cells. The side doubles while large boxes would be filed too often, and ends at the
  // latest with a single cell, where each box has one copy.
  for (side_ = std::max(1.0, std::sqrt(width * height / static_cast<double>(count)));; side_ *= 2) {
    cells_ = {cells_along(width), cells_along(height)};
    std::size_t copies = 0;
    for (const Entry& entry : entries) copies += cells_under(entry.box).area();
    if (copies <= most_cells_per_box * count) break;
  }
  filed_.resize(cells_.width * cells_.height);
  for (const Entry& entry : entries) {
    cells_.for_each_in(cells_under(entry.box),
                       [&](std::size_t cell) { filed_[cell].push_back(entry.index); });
  }
}

PixelBox BoxGrid::cells_under(const Box& box) const {
  auto cell = [&](double place, std::size_t count) {
    // A place on or beyond the far edge goes to the last cell: with side 20 and 5 cells, 100 / 20
    // = 5 becomes 4. The count is at least 1, so the subtraction can't wrap.
    return std::min(to_count<std::size_t>(place / side_), count - 1);
  };
  // The upper bounds are exclusive, hence the + 1; even a single point covers one cell.
  return {cell(box.min.x, cells_.width), cell(box.min.y, cells_.height), cell(box.max.x, cells_.width) + 1,
          cell(box.max.y, cells_.height) + 1};
}

std::span<const std::size_t> BoxGrid::at(Point point) const {
  const PixelBox cell = cells_under({point, point});
  return filed_.at(cell.y0 * cells_.width + cell.x0);
}

std::vector<std::size_t> BoxGrid::near(const Box& box, std::size_t end) const {
  const PixelBox cells = cells_under(box);
  std::vector<std::size_t> found;
  if (cells.area() <= end) {
    cells_.for_each_in(cells, [&](std::size_t cell) {
      // Past `end` entries the list is thrown away below, so collecting more would be wasted.
      if (found.size() <= end) found.insert(found.end(), filed_[cell].begin(), filed_[cell].end());
    });
  }
  if (cells.area() > end || found.size() > end) {
    // To name them all is less work than to look.
    found.resize(end);
    std::iota(found.begin(), found.end(), 0);
    return found;
  }
  std::ranges::sort(found);
  // Drops repeats and indices from `end` on in one go: 1, 1, 3, 7 with an end of 5 becomes 1, 3.
  found.erase(std::unique(found.begin(), std::ranges::lower_bound(found, end)), found.end());
  return found;
}

}  // namespace purnel
