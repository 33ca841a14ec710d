#include "design/objects/stitch_object.h"

namespace purnel {

namespace {

/// Stitches placed by hand in the design: every line is sewn as it stands.
ObjectStitches edited_path(const DesignObject& object) {
  ObjectStitches stitches;
  for (const Polyline& ring : object.edited->rings) {
    Polyline points = ring;
    for (Point& point : points) point += object.origin;
    stitches.groups.push_back({one_way_piece(std::move(points))});
  }
  for (std::size_t i = 0; i < object.edited->stops.size() && i < stitches.groups.size(); ++i) {
    if (object.edited->stops[i]) stitches.stops.push_back(i);
  }
  return stitches;
}

/// Every corner of the drawing is a needle point.
ObjectStitches as_drawn(const ObjectOutline& outline) {
  ObjectStitches stitches;
  auto add = [&stitches](Polyline points, bool closed) {
    if (closed && points.size() >= 3) points.push_back(points.front());
    stitches.groups.push_back({one_way_piece(std::move(points))});
  };
  for (const Ring& ring : outline.rings) add(ring, true);
  for (const LinePath& line : outline.lines) add(line.points, line.closed);
  return stitches;
}

}  // namespace

ObjectStitches stitch_object(const DesignObject& object, const ObjectOutline& outline, const PlanSettings&) {
  StitchKind kind = object.params.kind.value_or(StitchKind::Fill);
  if (kind == StitchKind::Skip) return {};
  if (object.edited) return edited_path(object);

  ObjectStitches stitches = as_drawn(outline);
  if (kind != StitchKind::Manual) {
    stitches.notes.push_back("Sewn as drawn: this stitch type isn't there yet.");
  }
  return stitches;
}

}  // namespace purnel
