#pragma once

#include <optional>

#include "geom/curves/geom_path.h"
#include "tracer/output.h"

namespace purnel {

/// Is a fitted closed outline an ellipse, a rectangle with sharp or round corners, or a regular polygon of 3
/// to 12 sides? They are tried in this order; a square is always a `Rectangle`.
///
/// The curve may stray from the shape by half a pixel or a five-hundredth of its length, whichever is more,
/// and half as much again when it was fitted `on_grid`. Outlines under 20 square pixels are none of them.
std::optional<PrimitiveShape> detect_primitive(const GeomSubpath& outline, bool on_grid);

}  // namespace purnel
