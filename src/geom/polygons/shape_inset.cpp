#include "geom/polygons/shape_inset.h"

#include <algorithm>
#include <cmath>

#include "geom/angles.h"
#include "geom/box.h"

// Every edge is moved inwards, and the moved edges are linked into rings, which cross themselves. They wind
// round a place once, less the number of separate bits of the outside that lie within `depth` of it: so what
// they still wind round forwards is the shrunk shape.
//
// That count is wrong only where a whole area lies within `depth` of the place. The polygon library guards
// against this by linking edges by way of their old corner, and spends most of its time on the crossings of
// those long links. Here such areas are left out, and the links are short.

namespace purnel {

namespace {

struct Edge {
  Point along;
  double length = 0;
};

Edge edge_between(Point from, Point to) {
  return {unit(to - from), distance(from, to)};
}

/// The area lies on the left of both edges.
void add_moved_corner(Ring& moved, Point corner, const Edge& in, const Edge& out, double depth) {
  static const double sharpest_turn_cosine = -std::cos(sharpest_kept_corner);
  double sine = cross(in.along, out.along), cosine = dot(in.along, out.along);
  Point end = corner + depth * left_of(in.along), start = corner + depth * left_of(out.along);
  double overlap = depth * sine / (1 + cosine);  // of the moved edges; negative for a gap between them
  bool edges_meet = sine > 0 ? cosine > 0 && 2 * overlap <= std::min(in.length, out.length)
                             : cosine >= sharpest_turn_cosine;
  if (edges_meet) {
    moved.push_back(end - overlap * in.along);
  } else {
    // A point that would reach too far is cut off `depth` from its corner.
    double reach = sine > 0 ? 0 : depth * std::tan(std::atan2(std::abs(sine), cosine) / 4);
    moved.push_back(end + reach * in.along);
    moved.push_back(start - reach * out.along);
  }
}

Ring moved_ring(const Ring& ring, double depth) {
  Ring moved;
  moved.reserve(2 * ring.size());
  Edge in = edge_between(ring.back(), ring.front());
  for (std::size_t i = 0; i < ring.size(); ++i) {
    Edge out = edge_between(ring[i], ring[(i + 1) % ring.size()]);
    add_moved_corner(moved, ring[i], in, out, depth);
    in = out;
  }
  return moved;
}

}  // namespace

Shape ShapeInset::shrunk_by(double depth) const {
  Shape moved;
  for (const OverlayPolygon& area : areas_) {
    Box box = box_around(area.front());
    if (std::min(box.max.x - box.min.x, box.max.y - box.min.y) <= 2 * depth) continue;
    for (const Ring& ring : area) moved.push_back(moved_ring(ring, depth));
  }
  return wound_forwards(moved);
}

}  // namespace purnel
