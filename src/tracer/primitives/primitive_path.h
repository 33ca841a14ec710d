#pragma once

#include "geom/curves/geom_path.h"
#include "tracer/output.h"

namespace purnel {

/// The outline of an exact shape: one closed subpath, clockwise on the screen.
GeomPath primitive_to_path(const PrimitiveShape& primitive);

}  // namespace purnel
