#include "stitch/satin/rails/single_column.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "geom/ring.h"
#include "geom/winding.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/ring_rails.h"

namespace purnel {

namespace {

Column ring_column(const Ring& outline, Ring hole) {
  Column column;
  column.closed = true;
  column.rail_a = outline;
  column.rail_a.push_back(outline.front());

  if (hole.size() > 1 && distance(hole.back(), hole.front()) <= 1e-9) hole.pop_back();
  if (std::signbit(signed_area(outline)) != std::signbit(signed_area(hole)))
    std::reverse(hole.begin(), hole.end());
  Point start = outline.front();
  auto nearest = std::min_element(hole.begin(), hole.end(), [start](Point a, Point b) {
    return distance(a, start) < distance(b, start);
  });
  std::rotate(hole.begin(), nearest, hole.end());
  hole.push_back(hole.front());
  column.rail_b = std::move(hole);
  return column;
}

std::optional<Column> column_of(const Shape& rings) {
  if (rings.size() == 1) return split_ring_into_rails(rings[0], true);
  if (rings[0].empty() || rings[1].empty() || !is_sewable(rings[0]) || !is_sewable(rings[1]))
    return std::nullopt;
  return ring_column(rings[0], rings[1]);
}

}  // namespace

std::variant<Column, ColumnRefusal> single_column(const Shape& rings) {
  using enum ColumnRefusal;
  if (rings.size() > 2) return SeveralHoles;
  if (rings.empty()) return NoColumn;
  std::optional<Column> column = column_of(rings);
  if (!column) return NoColumn;

  std::vector<Rung> rungs = sample_rungs(*column, 10);
  double widest = 0;
  std::size_t outside = 0;
  for (const Rung& rung : rungs) {
    double width = distance(rung.a, rung.b);
    widest = std::fmax(widest, width);
    if (width > 1 && !shape_contains(rings, FillRule::EvenOdd, middle(rung))) ++outside;
  }
  if (widest > widest_column) return TooWide;
  if (static_cast<double>(outside) > 0.08 * static_cast<double>(rungs.size())) return NoColumn;
  return *std::move(column);
}

}  // namespace purnel
