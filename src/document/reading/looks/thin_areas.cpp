#include "document/reading/looks/thin_areas.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "document/reading/looks/unseen.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "tracer/centre_lines/middle_lines.h"

namespace purnel {

namespace {

constexpr double widest_on_average = 4.5, widest = 7;
/// What is thinner is hardly seen.
constexpr double narrowest_on_average = 0.5;
constexpr double least_outline = 300;
constexpr double thread_width = 4;
constexpr double part_of_budget = 0.1;

/// Quick, and sure where it says no: at least this much is left of the largest ring, whatever the others do.
bool may_be_thin(const Shape& rings) {
  const double around = outline_length(rings);
  double largest = 0, all = 0;
  for (const Ring& ring : rings) {
    const double area = std::abs(signed_area(ring));
    largest = std::max(largest, area);
    all += area;
  }
  return around >= least_outline && 2 * (2 * largest - all) <= widest_on_average * around;
}

bool is_thin(const Shape& shape) {
  const double around = outline_length(shape), area = shape_area(shape), width = 2 * area / around;
  return around >= least_outline && width >= narrowest_on_average && width <= widest_on_average &&
         shape_area(offset_normalized(shape, -widest / 2)) <= 0.03 * area;
}

/// Gives it lines along its middle if it is thin.
void draw_if_thin(DesignObject& object) {
  if (!may_be_thin(object.outline.rings)) return;
  const Shape shape = normalize_shape(object.outline.rings, object.outline.fill_rule);
  if (!is_thin(shape)) return;
  std::vector<LinePath> lines;
  for (Polyline& line : middle_lines(shape, widest)) lines.push_back({std::move(line), false});
  if (lines.empty()) return;
  object.outline = {
      .kind = ObjectOutline::Kind::Lines, .rings = {}, .width = thread_width, .lines = std::move(lines)};
  object.params.kind = object.unasked_kind = StitchKind::Run;
}

}  // namespace

void draw_thin_areas(const SvgTree& tree, ReadObjects& read) {
  const Budget budget = Budget::trial(part_of_budget);
  for (DesignObject& object : read.objects) {
    if (object.unasked_kind != StitchKind::Fill || object.is_text || has_own_stitches(tree, object)) continue;
    try {
      draw_if_thin(object);
    } catch (const Error&) {  // it stays a fill
    }
  }
}

}  // namespace purnel
