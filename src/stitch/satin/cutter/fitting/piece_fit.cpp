#include "stitch/satin/cutter/fitting/piece_fit.h"

#include <algorithm>

#include "base/numbers.h"
#include "geom/box.h"
#include "geom/ring.h"
#include "stitch/satin/judging/column_quality.h"
#include "stitch/satin/rails/single_column.h"

namespace purnel {

PieceFit::PieceFit(const PieceRing& ring, Effort& effort)
    : ring_(ring),
      effort_(effort),
      shape_(std::span(&ring.points, 1)),
      walk_cost_(ring.size() + to_count<std::size_t>(ring_length(ring.points) / 4)) {
  for (std::size_t first = 0, end = 0; first < ring.size(); first = end + 1) {
    for (end = first; end < ring.size() && !ring.is_cut(end);) ++end;
    Polyline stretch{ring.points[first]};
    for (std::size_t edge = first; edge < end; ++edge) stretch.push_back(ring.points[ring.next(edge)]);
    outline_.add_line(stretch);
  }
}

bool PieceFit::is_plainly_too_wide() const {
  // Every point of a piece lies on a rung of its column, and so at most half a rung from its edge. Between
  // the rungs that `fits` measures there may be longer ones, by up to a tenth.
  constexpr double deepest = 0.6 * widest_column;
  constexpr int parts = 6;
  Box box = box_around(ring_.points);
  Point size = box.max - box.min;
  if (std::min(size.x, size.y) <= 2 * deepest) return false;
  for (int row = 1; row < parts; ++row) {
    for (int column = 1; column < parts; ++column) {
      Point point = box.min + Point{size.x * column, size.y * row} / parts;
      if (shape_.contains(point) && shape_.distance_to_edge(point) > deepest) return true;
    }
  }
  return false;
}

bool PieceFit::fits(const Column& column) {
  return may_walk(10) && column_fits_shape(column, shape_, outline_, 0, 12);
}

std::optional<Column> PieceFit::first_that_fits(std::vector<TrialColumn> trials) {
  for (TrialColumn& trial : trials)
    if (fits(trial.column)) return std::move(trial.column);
  return std::nullopt;
}

}  // namespace purnel
