/*
 * Builds a containment index and an edge index from the same rings.
 */
#include "stitch/satin/column/shape_probe.h"

namespace purnel {

ShapeProbe::ShapeProbe(std::span<const Ring> rings) : inside_(rings, FillRule::EvenOdd) {
  for (const Ring& ring : rings) edges_.add_ring(ring);
}

}  // namespace purnel
