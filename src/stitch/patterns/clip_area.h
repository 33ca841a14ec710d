#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "geom/winding.h"

namespace purnel {

/// A shape that a pattern has to stay in: which points and stitches does it hold?
///
/// Answers as `shape_contains` and `segment_inside_shape` would. Most of a pattern lies far from the outline,
/// so a coarse grid knows the cells that no edge touches, and only the others are looked at closely.
class ClipArea {
 public:
  ClipArea(std::span<const Ring> rings, FillRule rule);

  bool holds_point(Point point) const;

  /// Both ends, and a point every 0.2 mm between them.
  bool holds_stitch(Point from, Point to) const;

 private:
  enum class Cell : std::uint8_t { Outside, Inside, Edge };

  /// Columns and rows, all included.
  struct CellRange {
    std::size_t left, right, top, bottom;
  };

  CellRange cells_under(Point a, Point b, double margin) const;
  void mark_edge(Point from, Point to);
  void settle_cells();
  bool is_all_inside(const CellRange& range) const;

  WindingIndex shape_;
  Box box_;
  double cells_per_unit_ = 0;
  double steps_per_look_ = 1;  // what a close look costs of the budget
  std::vector<Cell> cells_;
};

/// The stretches of a line that an area holds, each of two points or more. A segment that crosses the outline
/// is dropped whole, so that a pattern ends on its own needle points.
std::vector<Polyline> clip_lines_to_shape(std::span<const Point> line, const ClipArea& area);

}  // namespace purnel
