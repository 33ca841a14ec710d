#include "design/objects/fill_amount.h"

#include <algorithm>

#include "design/objects/object_bounds.h"
#include "design/objects/pattern_settings.h"
#include "design/stitch_lengths.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/ring.h"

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
    case StitchKind::Fill:
    case StitchKind::Satin:
    case StitchKind::Contour:
    case StitchKind::Meander:
    case StitchKind::Ripple:
    case StitchKind::Cross:
    case StitchKind::Tartan:
    case StitchKind::Motif:
    case StitchKind::Photo:
      break;
  }
  return true;
}

/// Rings may lie in each other or far apart: no more than the smaller of two guesses is filled.
double filled_area(std::span<const Ring> rings) {
  double apart = 0;
  for (const Ring& ring : rings) apart += area(box_around(ring));
  return std::min(apart, area(box_around(rings)));
}

double stroked_area(std::span<const LinePath> lines, double width) {
  double length = 0;
  for (const LinePath& line : lines) {
    if (line.dot) length += width;
    length += line.closed ? ring_length(line.points) : polyline_length(line.points);
  }
  return length * width;
}

/// As if it were black all over a square frame: its rows are walked also where the outline leaves nothing of
/// them.
double photo_amount(std::span<const Ring> rings, const PhotoSettings& photo) {
  const Box box = box_around(rings);
  const double side_mm =
      std::clamp(std::max(box.max.x - box.min.x, box.max.y - box.min.y) / 10, 0.0, largest_photo_mm);
  return side_mm * side_mm / (photo.spacing * photo.density / 2);
}

}  // namespace

double fill_amount(const DesignObject& object, const ObjectOutline& outline, const PlanSettings& settings) {
  const Params& params = object.params;
  StitchKind kind = kind_of(params);
  if (object.edited || !(outline.is_area() ? covers_areas(kind) : kind == StitchKind::Satin)) return 0;
  if (kind == StitchKind::Photo && object.photo)
    return photo_amount(outline.rings, photo_object_settings(object));
  double spacing = row_spacing(params, settings);
  double stitch_length = fill_length(params, settings);
  double covered = outline.is_area()
                       ? filled_area(outline.rings)
                       : stroked_area(outline.lines, std::max(2 * object_reach(object), stitch_length));
  return covered / (spacing * stitch_length);
}

}  // namespace purnel
