/*
 * Answers whether points and stitches lie in a shape, and cuts pattern lines down to the stretches
 * that do. The constructor lays a square grid over the bounding box, marks the cells that edges
 * touch, then settles the rest as inside or outside. Queries read those cells first and go to the
 * winding index only for a point in an edge cell, which is also charged to the budget.
 */
#include "stitch/patterns/clip_area.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

constexpr std::size_t grid_side = 64;
constexpr double sample_step = 2;

/// Far more than any rounding: a cell that an edge misses by less counts as touched.
constexpr double edge_margin = 1e-6;

}  // namespace

ClipArea::ClipArea(std::span<const Ring> rings, FillRule rule)
    : shape_(rings, rule), box_(box_around(rings)), cells_(grid_side * grid_side, Cell::Outside) {
  Point size = box_.max - box_.min;
  // A shape without width or height leaves every cell Outside, so it holds no point, and the
  // division below is never by zero.
  if (!(size.x > 0 && size.y > 0)) return;
  cells_per_unit_ = grid_side / std::max(size.x, size.y);
  for (const Ring& ring : rings) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      Point next = ring[(i + 1) % ring.size()];
      mark_edge(ring[i], next);
      // A close look tests every edge at its height; four of them take about a step.
      steps_per_look_ += std::abs(next.y - ring[i].y) / size.y / 4;
    }
  }
  // Must come after the edges of all rings are marked, since it takes unmarked cells for untouched
  // ones.
  settle_cells();
}

ClipArea::CellRange ClipArea::cells_under(Point a, Point b, double margin) const {
  auto cell = [this](double from_corner) {
    // The clamp keeps the far border in the grid: in a box 100 wide, 100 * 0.64 gives 64, which
    // becomes 63.
    return static_cast<std::size_t>(
        std::clamp(to_count<int>(from_corner * cells_per_unit_), 0, int{grid_side} - 1));
  };
  return {cell(std::min(a.x, b.x) - margin - box_.min.x), cell(std::max(a.x, b.x) + margin - box_.min.x),
          cell(std::min(a.y, b.y) - margin - box_.min.y), cell(std::max(a.y, b.y) + margin - box_.min.y)};
}

void ClipArea::mark_edge(Point from, Point to) {
  // Short pieces keep a slanting edge from marking the whole rectangle around it.
  std::size_t parts = count_pieces(distance(from, to) * cells_per_unit_, 1);
  Point step = (to - from) / static_cast<double>(parts);
  for (std::size_t i = 0; i < parts; ++i) {
    Point start = from + static_cast<double>(i) * step;
    CellRange range = cells_under(start, start + step, edge_margin);
    for (std::size_t y = range.top; y <= range.bottom; ++y) {
      for (std::size_t x = range.left; x <= range.right; ++x) cells_[y * grid_side + x] = Cell::Edge;
    }
  }
}

/// Untouched cells side by side are all inside or all outside.
void ClipArea::settle_cells() {
  for (std::size_t y = 0; y < grid_side; ++y) {
    // Starting as Edge makes the first free cell of each row get a test of its own; later ones
    // copy their left neighbour until an edge comes between.
    Cell before = Cell::Edge;
    for (std::size_t x = 0; x < grid_side; ++x) {
      Cell& cell = cells_[y * grid_side + x];
      if (cell != Cell::Edge && before == Cell::Edge) {
        Point middle =
            box_.min + Point{static_cast<double>(x) + 0.5, static_cast<double>(y) + 0.5} / cells_per_unit_;
        cell = shape_.contains(middle) ? Cell::Inside : Cell::Outside;
      } else if (cell != Cell::Edge) {
        cell = before;
      }
      before = cell;
    }
  }
}

bool ClipArea::is_all_inside(const CellRange& range) const {
  for (std::size_t y = range.top; y <= range.bottom; ++y) {
    for (std::size_t x = range.left; x <= range.right; ++x) {
      if (cells_[y * grid_side + x] != Cell::Inside) return false;
    }
  }
  return true;
}

bool ClipArea::holds_point(Point point) const {
  // Needed before the grid is read, because clamping would put a point outside the box into a
  // border cell.
  if (!holds(box_, point)) return false;
  CellRange range = cells_under(point, point, 0);
  Cell cell = cells_[range.top * grid_side + range.left];
  if (cell != Cell::Edge) return cell == Cell::Inside;
  // For a plain rectangle this is 1.5: the initial 1, and a quarter for each upright side.
  spend(steps_per_look_);
  return shape_.contains(point);
}

bool ClipArea::holds_stitch(Point from, Point to) const {
  if (!holds(box_, from) || !holds(box_, to)) return false;
  // No edge runs through these cells, so the stitch can't leave the shape and needs no samples.
  if (is_all_inside(cells_under(from, to, 0))) return true;
  if (!holds_point(from) || !holds_point(to)) return false;
  std::size_t parts = count_pieces(distance(from, to), sample_step);
  spend(static_cast<double>(parts));
  for (std::size_t i = 1; i < parts; ++i) {
    if (!holds_point(from + static_cast<double>(i) / static_cast<double>(parts) * (to - from))) return false;
  }
  return true;
}

std::vector<Polyline> clip_lines_to_shape(std::span<const Point> line, const ClipArea& area) {
  std::vector<Polyline> pieces;
  // A failed segment ends one stretch and its far point begins the next: if only 1-2 fails among
  // points 0 to 4, the pieces are 0-1 and 2-3-4.
  for (std::size_t start = 0, end = 1; start < line.size(); start = end++) {
    while (end < line.size() && area.holds_stitch(line[end - 1], line[end])) ++end;
    if (end - start >= 2) pieces.emplace_back(line.data() + start, line.data() + end);
  }
  return pieces;
}

}  // namespace purnel
