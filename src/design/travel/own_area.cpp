#include "design/travel/own_area.h"

namespace purnel {

namespace {

constexpr double walk_inset = 5;

WindingIndex shape_index_with_offset(const FilledShape& area, double margin) {
  if (!(margin > 0)) return {area.rings, area.rule};
  return {offset_shape(area.rings, area.rule, 1 + margin), FillRule::NonZero};
}

std::vector<Polyline> closed_lines(Shape rings) {
  for (Polyline& ring : rings) {
    if (ring.size() > 2 && ring.back() != ring.front()) ring.push_back(ring.front());
  }
  return rings;
}

}  // namespace

OwnArea::OwnArea(FilledShape area, double margin)
    : area_(std::move(area)),
      shape_(area_.rings, area_.rule),
      index_(shape_index_with_offset(area_, margin)),
      outline_(closed_lines(offset_shape(area_.rings, area_.rule, -walk_inset))) {}

}  // namespace purnel
