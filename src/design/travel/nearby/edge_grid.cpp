#include "design/travel/nearby/edge_grid.h"

#include "geom/box.h"

namespace purnel {

namespace {

constexpr double smallest_cell = 20;
constexpr double most_cells_along = 100;

template <class Visit>
void for_edges(std::span<const Polyline> lines, bool closed, const Visit& visit) {
  for (std::uint32_t line = 0; line < lines.size(); ++line) {
    const Polyline& points = lines[line];
    for (std::uint32_t i = 0; i < points.size(); ++i) {
      bool is_last = i + 1 == points.size();
      if (!is_last || closed) visit(EdgeGrid::Edge{line, i}, points[i], points[is_last ? 0 : i + 1]);
    }
  }
}

}  // namespace

EdgeGrid::EdgeGrid(std::span<const Polyline> lines, bool closed)
    : cells_(box_around(lines), smallest_cell, most_cells_along), starts_(cells_.count() + 1) {
  for_edges(lines, closed, [this](Edge, Point from, Point to) {
    cells_.along(from, to, [this](std::size_t cell) { ++starts_[cell + 1]; });
  });
  for (std::size_t cell = 0; cell + 1 < starts_.size(); ++cell) starts_[cell + 1] += starts_[cell];
  edges_.resize(starts_.back());
  std::vector<std::uint32_t> next = starts_;
  for_edges(lines, closed, [this, &next](Edge edge, Point from, Point to) {
    cells_.along(from, to, [&](std::size_t cell) { edges_[next[cell]++] = edge; });
  });
}

}  // namespace purnel
