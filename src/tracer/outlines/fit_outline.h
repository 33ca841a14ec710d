#pragma once

#include <optional>

#include "geom/curves/geom_path.h"
#include "tracer/layers/layer_context.h"
#include "tracer/outlines/mask_contours.h"

namespace purnel {

struct FittedOutline {
  GeomSubpath subpath;   // closed, in the direction of its ring
  bool on_grid = false;  // some piece of it had no anti-aliasing to go by, so it is less exact
};

/// A ring of pixel corners as curves on the picture's real edges. None when too little is left of it: fewer
/// than two segments or, unless `skip_area_check`, no area.
std::optional<FittedOutline> fit_outline(const LayerContext& context, const PixelRing& ring,
                                         bool skip_area_check);

}  // namespace purnel
