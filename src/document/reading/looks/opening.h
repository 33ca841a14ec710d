#pragma once

#include "geom/polygons/shapes.h"
#include "svg/building/tree_builder.h"

namespace purnel {

/// What a clip path or a mask lets through, in 0.1 mm from the page's corner. Throws an `Error` for a mask
/// that fades.
Shape opening_of(const SvgStencil& stencil);

}  // namespace purnel
