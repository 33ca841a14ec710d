#pragma once

#include <optional>

#include "tracer/layers/layer_context.h"
#include "tracer/outlines/mask_contours.h"
#include "tracer/output.h"

namespace purnel {

/// A region as a shape that isn't coloured yet: its outer boundary and those of its holes that are no specks.
/// None when the former can't be fitted.
///
/// With `primitive_shapes`, a region without holes and a hole of one colour may become exact shapes. The two
/// are often the same ring seen from its two sides, and then become the same shape.
std::optional<TracedShape> vectorize_shape(const LayerContext& context, const PixelContour& contour);

}  // namespace purnel
