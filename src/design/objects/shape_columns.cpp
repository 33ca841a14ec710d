#include "design/objects/shape_columns.h"

#include <cmath>
#include <optional>

#include "base/numbers.h"
#include "geom/ring.h"
#include "geom/shapes.h"
#include "stitch/satin/column_quality.h"
#include "stitch/satin/refine_columns.h"
#include "stitch/satin/ring_rails.h"
#include "stitch/satin/single_column.h"

namespace purnel {

namespace {

/// Narrow shapes whose rungs came out too long branch: making them narrower wouldn't help.
bool is_narrow(const Shape& rings) {
  double area = 0, perimeter = 0;
  for (std::size_t i = 0; i < rings.size(); ++i) {
    area += std::abs(signed_area(rings[i])) * (i == 0 ? 1 : -1);
    perimeter += ring_length(rings[i]);
  }
  return 2 * area / std::fmax(perimeter, 1) < 50;
}

std::string reason_text(const ColumnRefusal& refusal, const Shape& rings) {
  if (refusal.reason == ColumnRefusal::Reason::SeveralHoles)
    return "has more than one hole, too many for one satin column";
  if (refusal.reason == ColumnRefusal::Reason::TooWide && !is_narrow(rings))
    return "is " + fixed_text(refusal.width / 10, 1) + " mm wide; satin stitches over " +
           fixed_text(widest_column / 10, 0) + " mm snag. Narrow it, or use Fill";
  return "branches or bends too much for satin; split it into simple strokes, or use Fill";
}

/// Whether the column is one for the whole shape once its rails are tied. Rungs along a short end lie on the
/// outline: that isn't outside.
bool suits(const Column& column, const Shape& rings, const ShapeProbe& shape) {
  constexpr double hair = 0.5;
  return column_fits_shape(column, offset_shape(rings, FillRule::EvenOdd, hair), shape.edges(), 0, 12) &&
         !rungs_cross(column);
}

}  // namespace

std::variant<std::vector<Column>, std::string> shape_columns(const Shape& rings) {
  std::variant<Column, ColumnRefusal> single = single_column(rings);
  ShapeProbe shape(rings);
  std::vector<Column> candidates;
  if (const Column* column = std::get_if<Column>(&single)) {
    candidates.push_back(refine_columns(*column, shape, true));
    if (column_acceptable(shape, *column)) return candidates;
  }
  if (rings.size() == 1) {
    if (std::optional<Column> column = split_ring_into_rails(rings[0], false))
      candidates.push_back(refine_columns(*column, shape, true));
  }
  for (Column& column : candidates)
    if (suits(column, rings, shape)) return std::vector{std::move(column)};
  const ColumnRefusal* refusal = std::get_if<ColumnRefusal>(&single);
  return reason_text(refusal ? *refusal : ColumnRefusal{}, rings);
}

}  // namespace purnel
