/*
 * Takes a lone parallelogram ring as the frame itself, its edges measured from its first corner,
 * and fits a frame around the bounding box of anything else.
 */
#include "stitch/photo/photo_frame.h"

#include <algorithm>

#include "geom/box.h"

namespace purnel {

namespace {

/// Its diagonals halve each other, to a quarter of a unit.
bool is_parallelogram(const Ring& ring) {
  return ring.size() == 4 && length(ring[0] + ring[2] - ring[1] - ring[3]) < 0.5;
}

}  // namespace

std::optional<PhotoFrame> photo_frame(std::span<const Ring> rings, double proportion) {
  if (rings.size() == 1 && is_parallelogram(rings[0])) {
    const Ring& corners = rings[0];
    return PhotoFrame{corners[0], corners[1] - corners[0], corners[3] - corners[0], true};
  }
  const Box box = box_around(rings);
  if (is_empty(box)) return std::nullopt;
  // A box 100 wide and 300 high at proportion 1.5 needs max(100, 200) = 200 of width; the height
  // stays 300.
  const double width = std::max(box.max.x - box.min.x, (box.max.y - box.min.y) / proportion);
  const double height = proportion * width;
  return PhotoFrame{(box.min + box.max - Point{width, height}) / 2, {width, 0}, {0, height}, false};
}

}  // namespace purnel
