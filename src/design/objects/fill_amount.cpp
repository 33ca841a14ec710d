#include "design/objects/fill_amount.h"

#include <algorithm>

#include "design/objects/stitch_lengths.h"
#include "geom/box.h"

namespace purnel {

namespace {

double area(const Box& box) {
  Point size = box.max - box.min;
  return size.x > 0 ? size.x * size.y : 0;
}

/// The others sew along the edges. Of a satin, what is no column is filled.
bool covers_areas(StitchKind kind) {
  switch (kind) {
    case StitchKind::Skip:
    case StitchKind::Manual:
    case StitchKind::Run:
    case StitchKind::Blanket:
    case StitchKind::Applique:
      return false;
    default:
      return true;
  }
}

}  // namespace

double fill_amount(const DesignObject& object, const ObjectOutline& outline, const PlanSettings& settings) {
  const Params& params = object.params;
  if (!outline.is_area() || object.edited || !covers_areas(params.kind.value_or(StitchKind::Fill))) return 0;
  // Rings may lie in each other or far apart: no more than the smaller of two guesses is filled.
  Box whole = empty_box;
  double apart = 0;
  for (const Ring& ring : outline.rings) {
    Box box = box_around(ring);
    whole = box_around(whole, box);
    apart += area(box);
  }
  return std::min(apart, area(whole)) / (spacing_or(params, settings.fabric.fill_spacing) *
                                         stitch_length_or(params, settings.fabric.fill_length));
}

}  // namespace purnel
