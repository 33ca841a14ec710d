#include "document/reading/looks/words/satin_letters.h"

#include <cmath>
#include <cstddef>

#include "base/budget.h"
#include "geom/angles.h"
#include "geom/box.h"
#include "geom/ring.h"

namespace purnel {

namespace {

double steps_for_satin(const OverlayPolygon& area) {
  constexpr double steps_for_corner = 200'000, sharp = 0.5;
  double inner_corners = 0;
  for (const Ring& ring : area) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Point before = ring[i == 0 ? ring.size() - 1 : i - 1],
                  after = ring[i + 1 == ring.size() ? 0 : i + 1];
      if (turn_angle(ring[i] - before, after - ring[i]) < -sharp) ++inner_corners;
    }
  }
  return steps_for_corner * inner_corners;
}

}  // namespace

double stroke_width(const std::vector<DesignObject*>& letters) {
  double area = 0, around = 0;
  for (const DesignObject* object : letters) {
    area += std::abs(shape_area(object->outline.rings));
    around += outline_length(object->outline.rings);
  }
  return around > 0 ? 2 * area / around : 0;
}

void sew_in_satin(DesignObject& letters) {
  letters.params.kind = letters.unasked_kind = StitchKind::Satin;
  letters.params.border.reset();
}

void SatinCosts::spend_on(const std::vector<OverlayPolygon>& areas) {
  constexpr double same = 0.01;  // more than `overlay_shape` rounds, and less than files do
  for (const OverlayPolygon& area : areas) {
    const double width = box_size(box_around(area)).x, surface = shape_area(area);
    const double steps = steps_for_satin(area);
    if (known_.emplace(std::round(width / same), std::round(surface / same)).second)
      spend(steps);
    else
      saved_ += steps;
  }
}

}  // namespace purnel
