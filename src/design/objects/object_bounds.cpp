/*
 * Finds the box that an object's stitches can fall in: that of its points, grown by how far the
 * thread reaches to the side of them, unless an edited or clipped outline gives the place
 * directly.
 */
#include "design/objects/object_bounds.h"

#include <algorithm>
#include <cmath>

#include "design/objects/pattern_settings.h"
#include "design/stitch_lengths.h"
#include "geom/box.h"

namespace purnel {

namespace {

/// Of a satin that may lie beside its path instead of on it.
double satin_reach(const DesignObject& object) {
  const std::optional<double>& position = object.params.satin_position;
  double width = satin_width(object);
  // At position 50 the satin is centred on its path. With a width of 30, position 80 reaches 15 +
  // 0.3 * 30 = 24.
  return width / 2 + (position ? std::abs(*position / 100 - 0.5) * width : 0);
}

double applique_reach(const Params& params) {
  auto [width, share_inside] = applique_cover(params);
  return width / 2 + width * std::abs(share_inside - 0.5);
}

}  // namespace

double object_reach(const DesignObject& object) {
  const Params& params = object.params;
  if (object.outline.is_area()) {
    if (params.kind == StitchKind::Satin && params.border == true) return satin_reach(object);
    return params.kind == StitchKind::Applique ? applique_reach(params) : 0;
  }
  if (params.kind == StitchKind::Satin) return satin_reach(object);
  double half_width = object.outline.width / 2;
  return params.kind == StitchKind::Blanket ? std::fmax(half_width, prong_length(params)) : half_width;
}

Box object_bounds(const DesignObject& object) {
  // Edited rings are kept relative to the origin, so it is added here; they come before any other
  // outline and aren't grown.
  if (object.edited) {
    Box placed = box_around(object.edited->rings);
    return {placed.min + object.origin, placed.max + object.origin};
  }
  if (!object.outline.clipped.empty()) return box_around(object.outline.clipped);
  Box box = box_around(object.outline.rings);
  for (const LinePath& line : object.outline.lines) box = box_around(box, box_around(line.points));
  double reach = object_reach(object);
  // An empty box has to stay inside out, as callers know it by that, so it is never grown.
  return !is_empty(box) && reach > 0 ? grown(box, reach) : box;
}

}  // namespace purnel
