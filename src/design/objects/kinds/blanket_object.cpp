#include "design/objects/kinds/blanket_object.h"

#include "design/satin/crossing_rings.h"
#include "design/stitch_lengths.h"
#include "stitch/lines/blanket_stitch.h"

namespace purnel {

namespace {

/// Whether a stroke is the edge of its element's fill.
bool borders_fill(const DesignObject& object, const LinePath& line) {
  return object.has_fill && line.closed && line.points.size() >= 3;
}

WindingIndex bordered_shape(const DesignObject& object, const ObjectOutline& outline) {
  if (outline.is_area()) return {outline.rings, outline.fill_rule};
  Shape rings;
  for (const LinePath& line : outline.lines) {
    if (borders_fill(object, line)) rings.push_back(line.points);
  }
  return {rings, FillRule::EvenOdd};
}

}  // namespace

ObjectStitches blanket_object(const DesignObject& object, const ObjectOutline& outline) {
  double spacing = spacing_or(object.params, 2.5);
  double prong = prong_length(object.params);
  WindingIndex shape = bordered_shape(object, outline);

  ObjectStitches stitches;
  PieceGroup& pieces = stitches.groups.emplace_back();
  for (const Ring& ring : edge_of_shape(outline.rings, outline.fill_rule)) {
    if (ring.size() < 3) continue;
    pieces.push_back(one_way_piece(blanket_stitches(ring, true, spacing, prong * inside_side(shape, ring))));
  }
  for (const LinePath& line : outline.lines) {
    double side = borders_fill(object, line) ? inside_side(shape, line.points) : 1;
    pieces.push_back(one_way_piece(blanket_stitches(line.points, line.closed, spacing, prong * side)));
  }
  return stitches;
}

}  // namespace purnel
