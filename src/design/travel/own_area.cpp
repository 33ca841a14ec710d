#include "design/travel/own_area.h"

#include "base/parallel.h"

namespace purnel {

namespace {

constexpr double walk_inset = 5;

WindingIndex shape_index_with_offset(const FilledShape& area, const Shape& normalized, double margin) {
  if (!(margin > 0)) return {area.rings, area.rule};
  return {offset_normalized(normalized, 1 + margin), FillRule::NonZero};
}

std::vector<Polyline> closed_lines(Shape rings) {
  for (Polyline& ring : rings) {
    if (ring.size() > 2 && ring.back() != ring.front()) ring.push_back(ring.front());
  }
  return rings;
}

}  // namespace

OwnArea::OwnArea(FilledShape area, const Shape& normalized, double margin)
    : area_(std::move(area)), shape_(area_.rings, area_.rule) {
  // In a design of one lacy shape these two are half of all the work.
  parallel_for(2, [&](std::size_t job) {
    if (job == 0)
      index_.emplace(shape_index_with_offset(area_, normalized, margin));
    else
      outline_.emplace(closed_lines(offset_normalized(normalized, -walk_inset)));
  });
}

}  // namespace purnel
