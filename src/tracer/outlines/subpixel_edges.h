#pragma once

#include <vector>

#include "geom/point.h"
#include "tracer/layers/layer_context.h"
#include "tracer/outlines/mask_contours.h"

namespace purnel {

/// A stretch of boundary towards one neighbour, as points on the picture's real colour edge. The neighbour
/// gets the same points, in the other order.
struct EdgePiece {
  std::vector<Point> points;
  bool closed = false;
  /// The edge has hardly any anti-aliasing to go by, so only its corners and steps have points.
  bool on_grid = false;
  /// It runs through a blur or a shading.
  bool soft = false;
};

/// One closed piece, or open ones that together go once round the ring, each ending where the next starts.
std::vector<EdgePiece> subpixel_edges(const LayerContext& context, const PixelRing& ring);

}  // namespace purnel
